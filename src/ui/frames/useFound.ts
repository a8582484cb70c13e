import { useEffect, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError, toJson } from '../../core/log'

/** `left`: nobody looks at the question any more. */
type Search<Found> = (tell: (found: Found) => void, left: AbortSignal) => Promise<void>

/** What a question says in addition as soon as it is found. The question itself opens at once. */
export function useFound<Found>(find: Search<Found>, isWanted = true): Found | undefined {
  const [search] = useState(() => find)
  const [found, setFound] = useState<Found>()
  useEffect(() => {
    if (!isWanted) return
    const leaving = new AbortController()
    search(setFound, leaving.signal).catch(error =>
      logError(`A question cannot tell all: ${toJson(error)}`, LogCategory.DATABASE),
    )
    return () => leaving.abort()
  }, [isWanted, search])
  return found
}
