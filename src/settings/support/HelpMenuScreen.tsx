import { Fragment } from 'react'
import { logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import cards from '../../ui/cards.module.css'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { useNavigation } from '../../ui/navigation'
import { Section } from '../../ui/Section'
import { HorizontalSeparator } from '../../ui/separators'
import { SettingOption } from '../SettingOption'
import { manuals, openPDF } from './manuals'

declare module '../../ui/navigation' {
  interface Routes {
    HelpMenu: undefined
  }
}

export default function HelpMenuScreen() {
  const navigation = useNavigation()
  const goHome = () => {
    logInfo('Moved from Help Menu screen to home screen')
    navigation.navigate('NewHomeScreen')
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.MobileAppComponent.HELPMENU} />
      <main className={cards.scrolling} data-testid="HelpMenuScreen">
        <Section>
          {manuals.map(({ title, fileName, testId }, index) => (
            <Fragment key={fileName}>
              {index > 0 && <HorizontalSeparator />}
              <SettingOption
                label={strings.HelpMenu[title]}
                callback={() => openPDF(fileName)}
                testId={testId}
              />
            </Fragment>
          ))}
        </Section>
      </main>
      <BackBottomComponent onclickBack={navigation.goBack} onclickHome={goHome} />
    </CustomScreen>
  )
}
