import type { ReactNode } from 'react'
import { ActionButton } from '../../../ui/ActionButton'
import { classNames } from '../../../ui/classNames'
import { Section } from '../../../ui/Section'
import styles from './ChannelCard.module.css'
import { type FigureProps, Figures } from './Figures'
import type { WriteStatus } from './mpoBench'

interface ChannelCardProps {
  channel: number
  title: string
  /** How the whole channel stands. */
  badge?: ReactNode
  children: ReactNode
}

/** The readings of one channel. */
export const ChannelCard = ({ channel, title, badge, children }: ChannelCardProps) => (
  <div className={styles.card} data-channel={channel} data-testid={`MPOChannel-${channel}`}>
    <Section title={title} sign={badge}>
      {children}
    </Section>
  </div>
)

interface ReadingPanelProps {
  /** Of the wavelength. */
  title: string
  badges: ReactNode
  figures: readonly FigureProps[]
  columns: number
  status?: WriteStatus
  saveText: string
  isLocked: boolean
  /** The tester sees nothing to be calibrated with. */
  isDark?: boolean
  onSave: () => void
  testID: string
}

/** What is known of one wavelength in a channel, and the button that writes it into the tester. */
export const ReadingPanel = ({
  title,
  badges,
  figures,
  columns,
  status,
  saveText,
  isLocked,
  isDark,
  onSave,
  testID,
}: ReadingPanelProps) => (
  <div
    className={classNames(
      styles.reading,
      status === 'WRITTEN' && styles.written,
      status === 'FAILED' && styles.failed,
    )}
  >
    <div className={styles.values}>
      <h3>
        {title}
        {badges}
      </h3>
      <Figures figures={figures} columns={columns} />
    </div>
    <ActionButton
      tag="negative"
      label={saveText}
      onPress={onSave}
      disabled={isLocked}
      isLoading={status === 'WRITING'}
      textStyle={isDark ? { color: 'var(--muted)', fontWeight: 400 } : undefined}
      testID={testID}
    />
  </div>
)

/** Brings the card of a channel into view, below what stands still above it. */
export const scrollToChannel = (list: HTMLElement | null, channel: number): void =>
  list
    ?.querySelector(`[data-channel="${channel}"]`)
    ?.scrollIntoView({ behavior: 'smooth', block: 'start' })
