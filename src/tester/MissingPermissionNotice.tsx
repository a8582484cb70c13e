import { useLiveValue } from '../core/liveValue'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import type { TesterScan } from './testerScan'

/** Says what keeps the app from scanning, and leads to the settings of the phone. */
export function MissingPermissionNotice({ scan }: { scan: TesterScan }) {
  const missing = useLiveValue(scan.state, state => state.missing)
  return (
    missing && (
      <PopupModalComponent
        labelName={missing.title}
        descriptionName={missing.text}
        onpressOK={() => scan.openSettings()}
      />
    )
  )
}
