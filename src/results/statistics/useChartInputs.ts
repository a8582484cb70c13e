import { useCallback, useEffect, useState } from 'react'
import { CurrentProfile } from '../../core/currentProfile'
import { logError, toJson } from '../../core/log'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { type ChartInputs, toChartInputs } from './jobCounts'

/**
 * For screens that don't have the results of the current job at hand. Another job may become the
 * current one meanwhile. Undefined until they are listed, null when they cannot be.
 */
export function useChartInputs() {
  const [job] = useState(() => CurrentProfile)
  const [inputs, setInputs] = useState<ChartInputs | null>()
  const count = useCallback(() => {
    setInputs(undefined)
    const { Project, ProfileName } = job
    TestResultRepo.getTestResultDataByProjectAndProfile(Project.Name, ProfileName).then(
      names => setInputs(toChartInputs(names)),
      error => {
        logError(`Results cannot be listed: ${toJson(error)}`)
        setInputs(null)
      },
    )
  }, [job])
  useEffect(count, [count])
  return { job, inputs, count }
}
