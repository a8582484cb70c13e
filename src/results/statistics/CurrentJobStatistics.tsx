import { useEffect, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, toJson } from '../../core/log'
import { strings } from '../../i18n/strings'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { ChartModal } from './ChartModal'
import { type ChartInputs, toChartInputs } from './jobCounts'

/** For screens that don't have the current job's results at hand. */
export function CurrentJobStatistics({ ok }: { ok: () => void }) {
  const [inputs, setInputs] = useState<ChartInputs | null>()
  useEffect(() => {
    const { Project, ProfileName } = CurrentProfile
    TestResultRepo.getTestResultDataByProjectAndProfile(Project.Name, ProfileName).then(
      names => setInputs(toChartInputs(names)),
      error => {
        logError(`Results cannot be listed: ${toJson(error)}`)
        setInputs(null)
      },
    )
  }, [])
  if (inputs === null) {
    return (
      <PopupModalComponent
        labelName={strings.ModalComponent.ALERT}
        descriptionName={strings.MasterDataScreen.SOMETHINGWENTWRONG}
        onpressOK={ok}
      />
    )
  }
  return inputs && <ChartModal {...inputs} ok={ok} />
}
