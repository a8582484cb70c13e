import { useCallback, useState } from 'react'

/** The width in pixels of the element that gets the `ref`, also after the phone has been turned. */
export function useWidth(atFirst: number) {
  const [width, setWidth] = useState(atFirst)
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return
    const measure = () => element.clientWidth > 0 && setWidth(element.clientWidth)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return { width, ref }
}
