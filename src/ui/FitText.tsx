import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './FitText.module.css'

interface FitTextProps {
  children: ReactNode
  lines?: number
  /** The smallest share of its size that the text may shrink to. */
  smallest: number
  style?: CSSProperties
}

/** Shrinks a text that would not fit, and cuts what still does not. */
export function FitText({ children, lines = 1, smallest, style }: FitTextProps) {
  const text = useRef<HTMLSpanElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text needs another size
  useLayoutEffect(() => {
    const element = text.current
    if (!element) return
    const isCut = () =>
      element.scrollHeight > element.clientHeight + 1 || element.scrollWidth > element.clientWidth
    element.style.fontSize = ''
    for (let scale = 1; isCut() && scale > smallest; ) {
      scale = Math.max(smallest, scale - 0.05)
      element.style.fontSize = `${scale}em`
    }
  }, [children, smallest])

  return (
    <span style={style}>
      <span ref={text} className={styles.text} style={{ WebkitLineClamp: lines }}>
        {children}
      </span>
    </span>
  )
}
