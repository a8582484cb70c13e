import type { CSSProperties } from 'react'
import { classNames } from './classNames'
import { FitText } from './FitText'
import styles from './SegmentedSelector.module.css'

interface SegmentedSelectorProps<T> {
  label?: string
  options: readonly { label: string; value: T }[]
  value: T
  onChange: (value: T) => void
  /** Each choice is as wide as its own name needs: all as wide as the longest would not fit. */
  hasLongNames?: boolean
  wrapperStyle?: CSSProperties
  segmentStyle?: CSSProperties
  textStyle?: CSSProperties
}

/** One of a few choices, all of them in sight. */
export function SegmentedSelector<T extends string | number>({
  label,
  options,
  value,
  onChange,
  hasLongNames = false,
  wrapperStyle,
  segmentStyle,
  textStyle,
}: SegmentedSelectorProps<T>) {
  return (
    <div className={styles.row}>
      {label && <span className={styles.label}>{label}</span>}
      <fieldset
        aria-label={label}
        className={classNames(styles.strip, hasLongNames && styles.byNames)}
        style={wrapperStyle}
      >
        {options.map(option => (
          <button
            key={option.value}
            type="button"
            aria-pressed={option.value === value}
            className={classNames(styles.segment, option.value === value && styles.selected)}
            style={segmentStyle}
            onClick={() => onChange(option.value)}
            data-testid={`segment-${option.value}`}
          >
            {/* Bold letters need more room. */}
            <FitText
              key={String(option.value === value)}
              smallest={0.85}
              mostLines={2}
              style={textStyle}
            >
              {option.label}
            </FitText>
          </button>
        ))}
      </fieldset>
    </div>
  )
}
