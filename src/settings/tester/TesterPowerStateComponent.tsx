import { CurrentDeviceInfo } from '../../core/current'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { Section } from '../../ui/Section'
import { SettingOption } from '../SettingOption'

/** The way to restart the connected tester, or to switch it off. */
export function TesterPowerStateComponent() {
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected)
  const { DEVICESTATE } = strings.TESTERPOWERSTATE
  return (
    <Section title={DEVICESTATE}>
      <SettingOption
        label={DEVICESTATE}
        icon="DeviceState"
        navigateTo="PowerStateScreen"
        isDisabled={!isConnected}
        testId="testerPowerStateClick"
      />
    </Section>
  )
}
