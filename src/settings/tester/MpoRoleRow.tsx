import { useState } from 'react'
import { DeviceRole } from '../../core/constants'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { SettingOption } from '../SettingOption'
import { otherRole, runningCommand, switchMPORole } from './powerCommands'
import { isMpoConnected } from './testerFacts'

/** Main or remote: which end of the cable an MPO tester stands at. */
export function MpoRoleRow() {
  const isMpo = useCurrent(isMpoConnected)
  const role = useAppSelector(state => state.fiberDeviceWireMap.deviceRole)
  const isBusy = useLiveValue(runningCommand, command => command !== null)
  const [isAsking, setAsking] = useState(false)
  const texts = strings.TesterComponent
  const target = otherRole(role)
  const isToMain = target === DeviceRole.Main
  if (!isMpo) {
    return (
      <SettingOption
        label={texts.MPO_ROLE}
        icon="MpoRole"
        labelText={texts.CONNECT_TO_MPO}
        isDisabled
        testId="MpoRole"
      />
    )
  }
  const note =
    role === DeviceRole.Main
      ? texts.MPO_ROLE_OPPOSITE_REMOTE_TO_MAIN_NOTE
      : texts.MPO_ROLE_OPPOSITE_MAIN_TO_REMOTE_NOTE
  return (
    <>
      <SettingOption
        label={role === DeviceRole.Remote ? texts.REMOTE_MPO_DEVICE : texts.MAIN_MPO_DEVICE}
        icon="MpoRole"
        labelText={isToMain ? texts.SWITCH_TO_MAIN : texts.SWITCH_TO_REMOTE}
        callback={() => setAsking(true)}
        isDisabled={isBusy}
        testId="MpoRole"
      />
      {isAsking && (
        <PopupModalComponent
          labelName={isToMain ? texts.SWITCH_MPO_ROLE_TO_MAIN : texts.SWITCH_MPO_ROLE_TO_REMOTE}
          descriptionName={`${texts.MPO_ROLE_RESTART_DESCRIPTION}\n${note}`}
          onpressOK={() => {
            setAsking(false)
            void switchMPORole(target)
          }}
          onpressCancel={() => setAsking(false)}
        />
      )}
    </>
  )
}
