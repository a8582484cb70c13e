import { strings } from '../../i18n/strings'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { ChartModal } from './ChartModal'
import { useChartInputs } from './useChartInputs'

/** For screens that don't have the current job's results at hand. */
export function CurrentJobStatistics({ ok }: { ok: () => void }) {
  const { job, inputs } = useChartInputs()
  if (inputs === null) {
    return (
      <PopupModalComponent
        labelName={strings.ModalComponent.ALERT}
        descriptionName={strings.MasterDataScreen.SOMETHINGWENTWRONG}
        onpressOK={ok}
      />
    )
  }
  return <ChartModal {...inputs} job={job} isCounting={!inputs} ok={ok} />
}
