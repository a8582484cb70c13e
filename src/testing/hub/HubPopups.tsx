import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { askToRepeat } from '../../i18n/texts'
import { prepareDeviceAndConfigAlertMessage } from '../../measurement/compatibility'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { getSetup } from '../cabling'
import { performAutoTest, startAutoTest } from '../unused/checkedStart'
import {
  jobFamily,
  pendingTestType,
  startInspection,
  startNextTest,
  startSimplexTest,
} from './hubStarts'
import { type HubPopup, labelOfJob, type TestHub } from './testHub'

interface Popup {
  title: string
  text: string
  /** What OK goes on with; without it there is nothing to cancel. */
  proceed?: () => void
}

function popupFor(kind: HubPopup, setup: string, hub: TestHub): Popup {
  const { home_Autotest: texts, SetReference, SimplexFiberCableScreen } = strings
  const { INSPECTION_WIFI_DISABLED } = strings.SummaryAutoTestScreen
  const popups: Record<HubPopup, () => Popup> = {
    mismatch: () => ({
      title: SetReference.MISMATCHSELECTION,
      text: prepareDeviceAndConfigAlertMessage(CurrentProfile, setup),
    }),
    valuesMissing: () => ({
      title: SetReference.MISSINGSETREFTITLE,
      text: SetReference.SETREFERRORMPO,
    }),
    // These three are never seen: only `checkedStart.ts` opens them. What a test asks is in
    // `liveTest/TestQuestions.tsx`.
    referenceMissing: () => ({
      title: SetReference.MISSINGSETREFTITLE,
      text: SetReference.MISSINGSETREFMSG,
      proceed: () => {
        if (jobFamily() === 'mpo') startNextTest(hub)
        else performAutoTest(hub, { isReferenceWaived: true })
      },
    }),
    cableBroken: () => ({
      title: SetReference.BROKENCONNECTIVITY,
      text: SetReference.CABLECONNECTIVITYBROKEN,
    }),
    wiremapFaulty: () => ({
      title: SetReference.WIREMAPCONNECTIONLabel,
      text: SetReference.WIREMAPCONNECTION,
    }),
    labelMissing: () => ({ title: texts.ALERTTITLE, text: texts.LABELDESCRIPTION }),
    wifiOff: () => ({ title: texts.ALERTTITLE, text: INSPECTION_WIFI_DISABLED }),
    labelSchemeMismatch: () => ({
      title: SimplexFiberCableScreen.LABELSCHMEMISMATCH,
      text: SimplexFiberCableScreen.LABELESCHEMEMISMATCHDESCRIPTION,
    }),
    labelUsed: () => ({
      title: texts.ALERTTITLE,
      text: askToRepeat(labelOfJob()),
      proceed: () => {
        // The next test may be of another cable, and asks for itself.
        if (pendingTestType === 'Fiber Inspection') return startInspection()
        // Then it is the user's choice, about which nobody asks again.
        void hub.chooseLabel(labelOfJob())
        if (pendingTestType === 'Simplex Test') startSimplexTest()
        else void startAutoTest(hub)
      },
    }),
  }
  return popups[kind]()
}

/** Why a start was refused, or what it needs to know. */
export function HubPopups({ hub }: { hub: TestHub }) {
  const kind = useLiveValue(hub.popup)
  const setup = useAppSelector(getSetup)
  const popup = useCurrent(() => kind && popupFor(kind, setup, hub))
  if (!popup) return null
  const { title, text, proceed } = popup
  const close = () => hub.popup.set(null)
  return (
    <PopupModalComponent
      labelName={title}
      descriptionName={text}
      onpressOK={() => {
        close()
        proceed?.()
      }}
      onpressCancel={proceed && close}
    />
  )
}
