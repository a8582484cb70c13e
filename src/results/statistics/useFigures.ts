import { useEffect, useState } from 'react'
import { LogCategory, ProfileType } from '../../core/constants'
import { logError, toJson } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { isCableTest, parseFileName } from '../../repositories/resultNames'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { type ResultFigures, readFigures, readMPOFigures } from './figures'

type Job = Pick<ProjectProfileModel, 'Project' | 'ProfileName' | 'ProfileType'>

const isOfCable = (name: string): boolean => parseFileName([name]).some(isCableTest)

function startReading({ Project, ProfileName, ProfileType: type }: Job) {
  const groups = TestResultRepo.readTestResultsInGroups(Project.Name, ProfileName, isOfCable)
  const read = type === ProfileType.MPOF ? readMPOFigures : readFigures
  const figures: ResultFigures[] = []
  return {
    figures,
    /** Goes on where it was left. */
    async readOn(left: AbortSignal, tell: (share: number) => void): Promise<void> {
      while (!left.aborted) {
        const { value, done } = await groups.next()
        if (done) return tell(1)
        figures.push(...value.results.map(read))
        tell(value.share)
      }
    },
  }
}

/** The figures of all tests of cables in a job, which are read only while someone waits for them. */
export function useFigures(job: Job, isWanted: boolean) {
  const [reading, setReading] = useState(() => startReading(job))
  const [share, setShare] = useState(0)
  const [isFailed, setFailed] = useState(false)
  useEffect(() => {
    if (!isWanted) return
    const leaving = new AbortController()
    reading.readOn(leaving.signal, setShare).catch(error => {
      logError(`Results cannot be read: ${toJson(error)}`, LogCategory.DATABASE)
      setFailed(true)
    })
    return () => leaving.abort()
  }, [isWanted, reading])
  const retry = () => {
    setReading(startReading(job))
    setShare(0)
    setFailed(false)
  }
  return { figures: share === 1 ? reading.figures : undefined, share, isFailed, retry }
}
