import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './FitText.module.css'

interface FitTextProps {
  children: ReactNode
  lines?: number
  /** The smallest share of its size that the text may shrink to. */
  smallest: number
  style?: CSSProperties
}

/** Pixels below which nobody reads a text at arm's length. */
const LEAST_SIZE = 12

function shrink(element: HTMLElement, share: number): void {
  const overflow = () => element.scrollWidth / element.clientWidth
  const isCut = () => overflow() > 1 || element.scrollHeight > element.clientHeight + 1
  let scale = 1
  element.style.fontSize = ''
  element.style.overflowWrap = ''
  const smallest = Math.max(
    share,
    LEAST_SIZE / Number.parseFloat(getComputedStyle(element).fontSize),
  )
  while (isCut() && scale > smallest) {
    scale = Math.max(smallest, scale - 0.05)
    element.style.fontSize = `${scale}em`
  }
  // A single word that is still too long is broken.
  if (overflow() > 1) element.style.overflowWrap = 'anywhere'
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
    // Beside another app, or turned, the phone's screen has another width.
    addEventListener('resize', adjust)
    return () => removeEventListener('resize', adjust)
  }, [children, smallest])

  return (
    <span style={style}>
      <span ref={text} className={styles.text} style={{ WebkitLineClamp: lines }}>
        {children}
      </span>
    </span>
  )
}
