import { type AnyTestResult, isPortResult } from '../core/records'
import { Remark } from '../ui/Remark'
import { reservationOf } from './fiberValues'
import { nameBadFibers } from './mpo/badFibers'
import { VerdictCard } from './VerdictCard'

/** The verdict of a result, with what its reader has to know. */
export function ResultVerdict({ result }: { result: AnyTestResult }) {
  const reservation = reservationOf(result)
  return (
    <>
      <VerdictCard
        status={result.TestStatus}
        isJudged={!isPortResult(result)}
        cause={nameBadFibers(result)}
      />
      {reservation && <Remark testID="NoReference">{reservation}</Remark>}
    </>
  )
}
