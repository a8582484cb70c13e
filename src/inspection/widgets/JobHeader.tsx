import { Fragment } from 'react'
import { strings } from '../../i18n/strings'
import { T } from '../../ui/theme'
import styles from './JobHeader.module.css'

interface JobHeaderProps {
  project?: string
  job?: string
  label?: string
}

/** Whose end faces are looked at. */
export function JobHeader({ project, job, label }: JobHeaderProps) {
  const texts = strings.SummaryAutoTestScreen
  const lines = [
    [texts.INSPECTION_HDR_PROJECT, project],
    [texts.INSPECTION_HDR_JOB, job],
    [texts.INSPECTION_HDR_LABEL, label],
  ]
  return (
    <header className={styles.header} data-testid="JobHeader">
      {lines.map(([name, value]) => (
        <Fragment key={name}>
          <span className={styles.name} style={T.hdrLabel}>
            {name}
          </span>
          <span className={styles.value} style={T.hdrValue}>
            : {value || '—'}
          </span>
        </Fragment>
      ))}
    </header>
  )
}
