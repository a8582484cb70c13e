import { useEffect, useRef } from 'react'

/** Begins work that ends with its screen: nobody expects another app to open after that. */
export function useEndingWork(): () => AbortSignal {
  const work = useRef<AbortController>(undefined)
  useEffect(() => () => work.current?.abort(), [])
  return () => {
    work.current = new AbortController()
    return work.current.signal
  }
}
