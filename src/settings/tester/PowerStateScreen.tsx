import { useEffect, useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { NoTester } from '../../tester/NoTester'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import styles from './PowerStateScreen.module.css'
import { changePowerState, type PowerCommand, runningCommand } from './powerCommands'

declare module '../../ui/navigation' {
  interface Routes {
    PowerStateScreen: undefined
  }
}

/** Restarts the connected tester, or switches it off. */
export default function PowerStateScreen() {
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected)
  const running = useLiveValue(runningCommand)
  const [asked, setAsked] = useState<PowerCommand | null>(null)
  // A question about a tester that has gone must not wait for the next one.
  useEffect(() => {
    if (!isConnected) setAsked(null)
  }, [isConnected])

  const texts = strings.TESTERPOWERSTATE
  const ask = (command: PowerCommand) => () => {
    if (CurrentDeviceInfo.IsConnected) setAsked(command)
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.Setting_screen.SETTING} />
      <main className={styles.content} data-testid="PowerStateScreen">
        <Section title={texts.DEVICESTATE}>
          <div className={styles.commands}>
            <ActionButton
              icon={IMAGE_CONSTANT.PowerRestartIcon}
              label={texts.RESTART}
              disabled={!isConnected || running === 'powerOff'}
              isLoading={running === 'restart'}
              onPress={ask('restart')}
              testID="restartClick"
            />
            <ActionButton
              tag="negative"
              icon={IMAGE_CONSTANT.PowerOFFIcon}
              label={texts.POWEROFF}
              disabled={!isConnected || running === 'restart'}
              isLoading={running === 'powerOff'}
              onPress={ask('powerOff')}
              testID="powerOffClick"
            />
          </div>
        </Section>
        {!isConnected && <NoTester />}
      </main>
      <HomeBottomTabInner />
      {asked && isConnected && (
        <PopupModalComponent
          labelName={asked === 'restart' ? texts.POWERRESTARTTITAL : texts.POWERSHUTDOWNTITAL}
          onpressOK={() => {
            setAsked(null)
            void changePowerState(asked)
          }}
          onpressCancel={() => setAsked(null)}
        />
      )}
    </CustomScreen>
  )
}
