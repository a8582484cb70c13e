import { useCallback, useState } from 'react'
import { DeviceRole } from '../core/constants'
import { strings } from '../i18n/strings'
import { useFocusEffect } from '../ui/navigation'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { Remark } from '../ui/Remark'
import { SegmentedSelector } from '../ui/SegmentedSelector'

interface MPORoleConfigureModalProps {
  /** Called without a role by every way out but the button that defines one. */
  answer: (role?: DeviceRole) => void
}

/** Asks what an MPO tester is to be that has no role yet. */
export function MPORoleConfigureModal({ answer }: MPORoleConfigureModalProps) {
  const [role, setRole] = useState<DeviceRole>(DeviceRole.Main)
  // Leaving the screen leaves the question.
  useFocusEffect(useCallback(() => () => answer(), [answer]))
  const texts = strings.TesterComponent
  return (
    <PopupModalComponent
      labelName={texts.MPO_ROLE}
      descriptionView={
        <>
          <p>{texts.MPO_ROLE_UNKNOWN_DESCRIPTION}</p>
          <p>{texts.MPO_ROLE_RESTART_DESCRIPTION}</p>
          <SegmentedSelector
            options={[
              { label: texts.MAIN_DEVICE, value: DeviceRole.Main },
              { label: texts.REMOTE_DEVICE, value: DeviceRole.Remote },
            ]}
            value={role}
            onChange={setRole}
          />
          <Remark>{texts.MPO_ROLE_REQUIRED_TO_CONTINUE}</Remark>
        </>
      }
      okButtonText={texts.MPO_ROLE_DEFINE_ACTION}
      onpressOK={() => answer(role)}
      cancelButtonText={strings.Home_screen.DISCONNECTED}
      onpressCancel={() => answer()}
      disableBackClose={false}
      onRequestClose={() => answer()}
    />
  )
}
