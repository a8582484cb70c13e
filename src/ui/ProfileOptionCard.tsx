import type { ReactNode } from 'react'
import { classNames } from './classNames'
import styles from './ProfileOptionCard.module.css'

interface ProfileOptionCardProps {
  label: string
  description?: string
  /** Above the label. */
  picture?: ReactNode
  accent?: string
  selected: boolean
  disabled?: boolean
  onPress: () => void
  testID: string
}

/** One of a few choices. */
export const ProfileOptionCard = ({
  label,
  description,
  picture,
  accent,
  selected,
  disabled,
  onPress,
  testID,
}: ProfileOptionCardProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a card, drawn unlike the browser's radio button
  <button
    type="button"
    role="radio"
    aria-checked={selected}
    disabled={disabled}
    className={classNames(styles.card, Boolean(picture) && styles.pictured)}
    style={
      selected
        ? {
            borderColor: accent ?? 'var(--title)',
            background: accent ? `${accent}4D` : 'var(--primary-soft)',
          }
        : { borderColor: accent ?? 'var(--line)' }
    }
    onClick={onPress}
    data-testid={testID}
  >
    {picture}
    {label}
    {description && <small>{description}</small>}
  </button>
)
