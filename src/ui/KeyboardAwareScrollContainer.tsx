import { type CSSProperties, type FocusEvent, type ReactNode, useEffect, useRef } from 'react'
import styles from './KeyboardAwareScrollContainer.module.css'

interface ScrollContainerProps {
  children: ReactNode
  contentContainerStyle?: CSSProperties
  style?: CSSProperties
  testID?: string
}

const show = (field: Element) => field.scrollIntoView({ block: 'center', behavior: 'smooth' })

/** Scrolls, and keeps the field that is being filled in clear of the phone's keyboard. */
export function KeyboardAwareScrollContainer({
  children,
  contentContainerStyle,
  style,
  testID,
}: ScrollContainerProps) {
  const field = useRef<Element | null>(null)

  // The keyboard makes the window smaller some time after the field has got the focus.
  useEffect(() => {
    const onResize = () => field.current && show(field.current)
    const viewport = document.defaultView?.visualViewport
    viewport?.addEventListener('resize', onResize)
    return () => viewport?.removeEventListener('resize', onResize)
  }, [])

  const onFocus = ({ target }: FocusEvent) => {
    if (!target.matches('input, textarea')) return
    field.current = target
    show(target)
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only listens to the fields inside
    <div
      className={styles.scroller}
      style={style}
      onFocus={onFocus}
      onBlur={() => {
        field.current = null
      }}
      data-testid={testID}
    >
      <div className={styles.content} style={contentContainerStyle}>
        {children}
      </div>
    </div>
  )
}
