import type { ProfileType } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { getCopperDeviceLabel, isQeb } from '../core/edition'
import { getDeviceLabel } from '../core/kinds'
import { useLiveValue } from '../core/liveValue'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { ConnectingOverlay } from './ConnectingOverlay'
import { connection } from './connection'
import {
  disconnectTester,
  dismissNotice,
  keepFirmware,
  openHome,
  updateFirmware,
} from './connectTester'
import { FirmwareUpdateModelComponent } from './FirmwareUpdateModelComponent'
import { MPORoleConfigureModal } from './MPORoleConfigureModal'

/** The names of copper testers begin with a consonant, those of fibers are spelt: "an MM device". */
const withCopperArticle = (text: string): string => text.replace(/\ban\s*$/i, 'a ')

function jobSwitchText(jobType: ProfileType): string {
  const texts = strings.ModalComponent
  const { CopperTesterON, CopperDeviceType } = CurrentDeviceInfo
  const label =
    isQeb && CopperTesterON ? getCopperDeviceLabel(CopperDeviceType) : getDeviceLabel(jobType)
  const [isConnected, willSwitch] = [texts.SWITCHPROJECTJOBPART1, texts.SWITCHPROJECTJOBPART2].map(
    text => (CopperTesterON ? withCopperArticle(text) : text),
  )
  const job = `**${CurrentProfile.ProfileName}**`
  const project = `**${CurrentProfile.Project?.Name}**`
  return [
    isConnected,
    label,
    willSwitch,
    label,
    texts.SWITCHPROJECTJOBPART3,
    job,
    texts.SWITCHPROJECTJOBPART4,
    project,
  ].join('')
}

const JobSwitchNotice = ({ jobType }: { jobType: ProfileType }) => (
  <PopupModalComponent
    labelName={strings.ModalComponent.ALERT}
    descriptionName={useCurrent(() => jobSwitchText(jobType))}
    onpressOK={openHome}
  />
)

/** What a connect shows while it runs, and what it leaves to say or to decide. */
export function ConnectNotices() {
  const state = useLiveValue(connection)
  const texts = strings.bleText
  switch (state.phase) {
    case 'connecting':
      return <ConnectingOverlay {...state} />
    case 'stuck':
      return <PopupModalComponent descriptionName={texts.RESCANDEVICE} onpressOK={dismissNotice} />
    case 'updateFirmware':
      return (
        <FirmwareUpdateModelComponent
          {...(state.isInstallable
            ? {
                labelName: texts.FIRMWAREUPGRADEAVAILABLE,
                descriptionName: texts.FIRMWAREUPGRADEINFORMATION,
              }
            : {
                labelName: texts.FIRMWAREUPGRADE,
                descriptionName: strings.UpdateSoftwareVerionScreen.NOIMAGE,
              })}
          firmwareVersions={state.versions}
          onpressOK={state.isInstallable ? updateFirmware : undefined}
          onpressCancel={keepFirmware}
        />
      )
    case 'firmwareUpToDate':
      return (
        <PopupModalComponent
          labelName={strings.UpdateSoftwareVerionScreen.SOFTWAVEUPTODATE}
          descriptionName={formatString(
            texts.LITEFIRMWAREUPTODATEDISCONNECTINFO,
            isQeb ? texts.LITEFIRMWAREUPTODATEQEBDEVICE : texts.LITEFIRMWAREUPTODATEMARVEXDEVICE,
          )}
          onpressOK={disconnectTester}
        />
      )
    case 'unsupportedRadio':
      return (
        <PopupModalComponent
          labelName={texts.UNSUPPORTEDNRFVERSIONDETECTED}
          descriptionName={formatString(texts.UNSUPPORTEDNRFVERSIONINFO, state.version)}
          onpressOK={dismissNotice}
        />
      )
    case 'choosingRole':
      return <MPORoleConfigureModal answer={state.answer} />
    case 'jobSwitched':
      return <JobSwitchNotice jobType={state.jobType} />
    default:
      return null
  }
}
