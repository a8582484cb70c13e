import { useState } from 'react'
import { DeviceConfigurationType, RadioValue } from '../core/constants'
import type { TestResultModel } from '../core/records'
import styles from '../ui/summary.module.css'
import { SetupPicture } from './ConnectionPicture'
import { buildFiberLossRows } from './fiberValues'
import { LossTable } from './LossTable'
import { WavelengthChoice } from './WavelengthChoice'

/** What each fiber lost at the chosen wavelength, and what it may lose. */
export function FiberLossDetails({ result }: { result: TestResultModel }) {
  const [choice, choose] = useState<RadioValue>(RadioValue.VALUEONE)
  const side = choice === RadioValue.VALUEONE ? 'short' : 'long'
  const { ProjectProfileDetail: job } = result
  return (
    <section className={styles.summary} data-testid="FiberLossDetails">
      <WavelengthChoice result={result} selected={choice} onSelect={choose} />
      <LossTable
        columns={buildFiberLossRows(result).map(entry => ({
          label: entry.label,
          cell: entry[side],
        }))}
      />
      {job.Configuration !== DeviceConfigurationType.SIMPLEX && <SetupPicture job={job} />}
    </section>
  )
}
