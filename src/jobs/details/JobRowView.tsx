/*
 * Draws one row of a job's details from a JobRow, whose functions are each asked for what they
 * have to say about the job. Whether the row can be tapped follows from its route, or from its
 * being the operator's row, and that decides between a button and a plain block. A tap only calls
 * back: onOpen with the route, or onAskOperator where there is none.
 */
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { EmailAddress } from '../../ui/Breakable'
import { classNames } from '../../ui/classNames'
import { IMAGE_CONSTANT } from '../../ui/images'
import { hasRoute } from '../../ui/navigation'
import { Picture } from '../../ui/Picture'
import { ValueTable } from '../../ui/ValueTable'
import styles from './JobRowView.module.css'
import type { Figure, JobRow } from './jobRows'

interface JobRowViewProps {
  row: JobRow
  job: ProjectProfileModel
  /** The user may look, but not change anything. */
  isLocked: boolean
  onOpen: (route: string) => void
  /**
   * Used for a tappable row without a route, which can only be the one with isOperator.
   */
  onAskOperator: () => void
}

/** One thing that a job asks for; a tap opens what changes it. */
export function JobRowView({ row, job, isLocked, onOpen, onAskOperator }: JobRowViewProps) {
  const route = row.route?.(job)
  // A route that the app does not know counts as none, so a tap cannot lead nowhere.
  const canChange = row.isOperator || (route !== undefined && hasRoute(route))
  const Row = canChange ? 'button' : 'div'
  // Defaults to an empty list for drawing, but the check below asks for `row.lines` itself: a row
  // whose function returns no lines is still shown.
  const lines = row.lines?.(job) ?? []
  const details = row.details?.(job) ?? []
  // Stays undefined without figures. An empty list would be truthy, and give the row the main
  // style and an empty block.
  const figures = row.figures?.(job)
  const isEdited = row.isEdited?.(job) ?? false
  const table = row.table?.(job) ?? []
  const texts = strings.ProfileDetailsScreen
  // Its editor is still to come.
  if (!canChange && !row.lines && table.length === 0) return null
  // The table stands after the row and not inside it, so it is no part of what can be tapped. A
  // locked job shows the lock in place of the arrow, even on a row whose route is not known.
  return (
    <div className={styles.item}>
      <Row
        className={classNames(styles.row, figures && styles.main)}
        {...(canChange && {
          type: 'button',
          disabled: isLocked,
          onClick: route ? () => onOpen(route) : onAskOperator,
        })}
        data-testid={row.testID}
      >
        <span className={styles.content}>
          <span className={styles.label}>
            {row.label(job)}
            {isEdited && (
              <span className={styles.sign}>
                <Picture source={IMAGE_CONSTANT.Edit} size={14} />
                {texts.EDITED}
              </span>
            )}
          </span>
          <span className={classNames(styles.value, isEdited && styles.edited)}>
            {lines.map((line, index) => (
              <span key={index}>
                {row.isOperator && line ? <EmailAddress text={line} /> : line}
              </span>
            ))}
            {details.length > 0 && (
              <span className={styles.details}>
                {details.map(detail => (
                  <span key={detail}>{detail}</span>
                ))}
              </span>
            )}
          </span>
          {figures && <Figures figures={figures} />}
        </span>
        {isLocked && (route || row.isOperator) ? (
          <Picture source={IMAGE_CONSTANT.Lock} size={18} />
        ) : (
          canChange && <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
        )}
      </Row>
      {table.length > 0 && (
        <ValueTable
          title={texts.OPTIONAL_MPO_LIMITS_PARAMETER}
          columns={[texts.OPTIONAL_MPO_LIMITS_VALUE]}
          rows={table.map(({ label, text }) => ({ title: label, cells: [{ text }] }))}
        />
      )}
    </div>
  )
}

/**
 * The labels serve as keys, so they have to differ within one row.
 */
const Figures = ({ figures }: { figures: readonly Figure[] }) => (
  <span className={styles.figures}>
    {figures.map(({ label, text, unit }) => (
      <span key={label}>
        <span className={styles.caption}>{label}</span> <strong>{text}</strong> {unit}
      </span>
    ))}
  </span>
)
