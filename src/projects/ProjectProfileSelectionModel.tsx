import { useEffect, useRef, useState } from 'react'
import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { compareNames } from '../i18n/nameOrder'
import { strings } from '../i18n/strings'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { ChoiceList } from '../ui/frames/ChoiceList'
import { NoRows } from '../ui/frames/NoRows'
import { IMAGE_CONSTANT } from '../ui/images'
import { Modal } from '../ui/Modal'
import { Picture } from '../ui/Picture'
import styles from './ProjectProfileSelectionModel.module.css'

export interface ProjectProfileSelectionProps {
  /** The jobs that are offered first, where only a job is sought. */
  data?: readonly ProjectProfileModel[]
  /** Of `data`. */
  projectName?: string
  /** Names that are not offered: of projects or, where only a job is sought, of jobs in `projectName`. */
  excludeList?: readonly string[]
  /** The project's name is empty for one of `data`. What is done with the job is seen at its row. */
  onSelect: (projectName: string, job: ProjectProfileModel) => void | Promise<void>
  onCancel: () => void
  /** Why the user is asked. */
  message?: string
  /** Only a job is sought; one of another project can be chosen all the same. */
  isProfileSelection?: boolean
}

/** A project's name, or a job. */
type Row = string | ProjectProfileModel

const nameOf = (row: Row): string => (typeof row === 'string' ? row : row.ProfileName)

/** Without a project one is being chosen; an empty name stands for that of the jobs at hand. */
async function findRows(project: string | undefined): Promise<readonly Row[]> {
  if (project === '') return []
  const rows: Row[] =
    project === undefined
      ? await ProjectRepo.getAllProjectNames()
      : await ProfileRepo.getDataWithProjectID_ex(project)
  // As they stand in their lists.
  return rows.sort((left, right) => compareNames(nameOf(left), nameOf(right)))
}

/** Asks for a job, and first for its project. The caller removes it. */
export function ProjectProfileSelectionModel({
  data = [],
  projectName,
  excludeList = [],
  onSelect,
  onCancel,
  message,
  isProfileSelection = false,
}: ProjectProfileSelectionProps) {
  const atHand = data.filter(job => !excludeList.includes(job.ProfileName))
  const [step, setStep] = useState({
    project: isProfileSelection && atHand.length > 0 ? '' : undefined,
  })
  const [found, setFound] = useState<readonly Row[] | null>()
  const [busyRow, setBusyRow] = useState<Row>()
  const { project } = step
  const back = useRef<HTMLButtonElement>(null)
  const texts = strings.SelectProjectAndProfile
  const title = project === undefined ? texts.CHOOSEPROJECT : texts.CHOOSEPROFILE

  useEffect(() => {
    let isWanted = true
    const show = (rows: readonly Row[] | null) => isWanted && setFound(rows)
    findRows(step.project).then(show, error => {
      logError(`Error fetching profiles for project: ${step.project}`, LogCategory.DATABASE, error)
      show(null)
    })
    return () => {
      isWanted = false
    }
  }, [step])

  const go = (next: string | undefined) => {
    // The row that has it is about to go.
    back.current?.focus()
    setFound(undefined)
    setStep({ project: next })
  }
  const choose = async (row: Row) => {
    if (busyRow) return
    if (typeof row === 'string') return go(row)
    setBusyRow(row)
    try {
      await onSelect(project ?? '', row)
    } finally {
      setBusyRow(undefined)
    }
  }
  const goBack = () => {
    if (busyRow) return
    if (project === undefined) onCancel()
    else go(undefined)
  }
  /** A job of another project may have the name of one that is about to go. */
  const isOffered = (row: Row): boolean => {
    if (!isProfileSelection) return typeof row !== 'string' || !excludeList.includes(row)
    if (typeof row === 'string') return row !== projectName || atHand.length > 0
    return project !== projectName || !excludeList.includes(row.ProfileName)
  }
  const rows = project === '' ? atHand : found?.filter(isOffered)
  return (
    <Modal animation="slide" label={title}>
      <div className={styles.card}>
        <header className={styles.header}>
          <button
            ref={back}
            type="button"
            aria-label={strings.ModalComponent.BACK}
            onClick={goBack}
            data-testid="SelectionBack"
          >
            <Picture source={IMAGE_CONSTANT.Back} size={24} />
          </button>
          <h2>{title}</h2>
        </header>
        <div className={styles.rows}>
          {rows?.length ? (
            <ChoiceList
              key={project}
              rows={rows}
              row={{ text: nameOf, leadsOn: true, testID: 'SelectionRow' }}
              onChoose={choose}
              busyRow={busyRow}
            />
          ) : (
            <NoRows rows={found === null ? null : rows} onRetry={() => go(project)} none={{}} />
          )}
        </div>
        {message && (
          <p className={styles.message}>
            <strong>{texts.Note}</strong>
            {message}
          </p>
        )}
      </div>
    </Modal>
  )
}
