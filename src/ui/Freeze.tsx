import { type ReactNode, Suspense, use, useEffect, useState } from 'react'

const never = new Promise<never>(() => {})

function Suspender({ isFrozen, children }: { isFrozen: boolean; children: ReactNode }) {
  if (isFrozen) use(never)
  return children
}

/**
 * Hides its content and stops drawing it. State, timers and plain effects live on, and what has
 * changed meanwhile shows at the thaw; layout effects end and start again.
 */
export function Freeze({ when, children }: { when: boolean; children: ReactNode }) {
  const [isSettled, setSettled] = useState(false)

  // One drawing goes by first, so that the content hears that it has lost the focus.
  useEffect(() => {
    if (!when) return
    const timer = setTimeout(() => setSettled(true))
    return () => {
      clearTimeout(timer)
      setSettled(false)
    }
  }, [when])

  return (
    <Suspense>
      <Suspender isFrozen={when && isSettled}>{children}</Suspender>
    </Suspense>
  )
}
