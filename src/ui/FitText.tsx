import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './FitText.module.css'

interface FitTextProps {
  children: ReactNode
  lines?: number
  /**
   * So many lines are taken where the smallest size needs them: a sign, and below it a word. Where that
   * does not do either, the text is marked with `data-is-short`: leave out what it can do without.
   */
  mostLines?: number
  /** The smallest share of its size that the text may shrink to. */
  smallest: number
  style?: CSSProperties
}

/** Pixels below which nobody reads a text at arm's length. */
const LEAST_SIZE = 12

function shrink(element: HTMLElement, share: number, lines: number, mostLines: number): void {
  const overflow = () => element.scrollWidth / element.clientWidth
  const isCut = () => overflow() > 1 || element.scrollHeight > element.clientHeight + 1
  let scale = 1
  element.style.fontSize = ''
  element.style.overflowWrap = ''
  element.style.webkitLineClamp = `${lines}`
  delete element.dataset.isShort
  const smallest = Math.max(
    share,
    LEAST_SIZE / Number.parseFloat(getComputedStyle(element).fontSize),
  )
  while (isCut() && scale > smallest) {
    scale = Math.max(smallest, scale - 0.05)
    element.style.fontSize = `${scale}em`
  }
  if (mostLines > lines && isCut()) {
    element.style.webkitLineClamp = `${mostLines}`
    if (overflow() > 1) element.dataset.isShort = 'true'
  }
  // A single word that is still too long is broken.
  else if (overflow() > 1) element.style.overflowWrap = 'anywhere'
}

/** Shrinks a text that would not fit, and cuts what still does not. */
export function FitText({ children, lines = 1, mostLines = lines, smallest, style }: FitTextProps) {
  const text = useRef<HTMLSpanElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text needs another size
  useLayoutEffect(() => {
    const adjust = () => text.current && shrink(text.current, smallest, lines, mostLines)
    adjust()
    // The text gets its real width with its font.
    void document.fonts?.ready.then(adjust)
    // Beside another app, or turned, the phone's screen has another width.
    addEventListener('resize', adjust)
    return () => removeEventListener('resize', adjust)
  }, [children, smallest, lines, mostLines])

  return (
    <span style={style}>
      <span ref={text} className={styles.text} style={{ WebkitLineClamp: lines }}>
        {children}
      </span>
    </span>
  )
}
