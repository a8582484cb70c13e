import { useState } from 'react'
import { CurrentSettingsInfo } from '../core/current'
import { DefaultSettingsInfo } from '../core/defaultSettings'
import { useCurrent } from '../core/readers'
import { useAppSelector } from '../core/store'
import { strings } from '../i18n/strings'
import { changeSettings } from '../repositories/changeSettings'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { Section } from '../ui/Section'
import { Switch } from '../ui/Switch'
import { HorizontalSeparator } from '../ui/separators'
import { switchDemoMode } from './demoMode'
import { SettingOption } from './SettingOption'

function DemoModeComponent() {
  const isDemo = useAppSelector(state => state.DemoModeInfo.demoMode)
  const [wanted, setWanted] = useState<boolean | null>(null)
  const [hasFailed, setFailed] = useState(false)
  const { DEMOMODE, ON, OFF, DISCONNECTERROR } = strings.DemoMode
  const isOn = wanted ?? isDemo

  const change = async (value: boolean) => {
    setWanted(value)
    setFailed(!(await switchDemoMode(value)))
    setWanted(null)
  }
  return (
    <>
      <SettingOption
        label={DEMOMODE}
        icon="DemoMode"
        text={isOn ? ON : OFF}
        testId="DemoMode"
        rightView={
          <Switch
            value={isOn}
            onValueChange={change}
            isBusy={wanted !== null}
            label={DEMOMODE}
            testID="DemoModeSwitch"
          />
        }
      />
      {hasFailed && (
        <PopupModalComponent descriptionName={DISCONNECTERROR} onpressOK={() => setFailed(false)} />
      )}
    </>
  )
}

function SoundStatusComponent() {
  const isOn = useCurrent(() => CurrentSettingsInfo.isSound ?? DefaultSettingsInfo.isSound)
  const { SOUND, ON, OFF } = strings.SoundStatus
  return (
    <SettingOption
      label={SOUND}
      icon="Sound"
      text={isOn ? ON : OFF}
      testId="Sound"
      rightView={
        <Switch
          value={isOn}
          onValueChange={isSound => changeSettings({ isSound })}
          label={SOUND}
          testID="SoundSwitch"
        />
      }
    />
  )
}

export const ControlsComponent = () => (
  <Section title={strings.Controls.CONTROLS}>
    <DemoModeComponent />
    <HorizontalSeparator />
    <SoundStatusComponent />
  </Section>
)
