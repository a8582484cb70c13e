import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './FitText.module.css'

interface FitTextProps {
  children: ReactNode
  lines?: number
  /** The smallest share of its size that the text may shrink to. */
  smallest: number
  style?: CSSProperties
}

function shrink(element: HTMLElement, smallest: number): void {
  const overflow = () => element.scrollWidth / element.clientWidth
  const isCut = () => overflow() > 1 || element.scrollHeight > element.clientHeight + 1
  let scale = 1
  element.style.fontSize = ''
  while (isCut() && scale > smallest) {
    scale = Math.max(smallest, scale - 0.05)
    element.style.fontSize = `${scale}em`
  }
  // A single word is rather small than cut.
  if (overflow() > 1) element.style.fontSize = `${scale / overflow()}em`
}

/** Shrinks a text that would not fit, and cuts what still does not. */
export function FitText({ children, lines = 1, smallest, style }: FitTextProps) {
  const text = useRef<HTMLSpanElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text needs another size
  useLayoutEffect(() => {
    const adjust = () => text.current && shrink(text.current, smallest)
    adjust()
    // The text gets its real width with its font.
    void document.fonts?.ready.then(adjust)
  }, [children, smallest])

  return (
    <span style={style}>
      <span ref={text} className={styles.text} style={{ WebkitLineClamp: lines }}>
        {children}
      </span>
    </span>
  )
}
