import { useEffect, useRef, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { strings } from '../../i18n/strings'
import { ProjectRepo } from '../../repositories/projectRepo'
import { deleteRecycled, type Place } from '../../repositories/recycleBin'
import { useWork } from '../../ui/frames/useWork'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { restore, textsOf } from './binList'

/** True for a job that would bring a project along, as its own has another name by now or is gone. */
function useMissingProject({ ProjectName, ProfileName }: Place): boolean {
  const [isMissing, setMissing] = useState(false)
  useEffect(() => {
    if (!ProjectName || ProfileName) return
    void ProjectRepo.getAllProjectNames().then(
      names => setMissing(!names.includes(ProjectName)),
      error => logError('The projects cannot be listed', LogCategory.DATABASE, error),
    )
  }, [ProjectName, ProfileName])
  return isMissing
}

interface BinQuestionProps {
  action: 'restore' | 'delete'
  place: Place
  names: readonly string[]
  onCancel: () => void
  /** `taken` are names whose places are taken: then nothing has come back. */
  onEnd: (taken: readonly string[]) => void
}

/** Asks before things come back or are gone for good. */
export function BinQuestion({ action, place, names, onCancel, onEnd }: BinQuestionProps) {
  const texts = strings.RecycleBin_Screen
  const taken = useRef<readonly string[]>([])
  const isProjectMissing = useMissingProject(place)
  const { notice, carryOut } = useWork(() => onEnd(taken.current))
  if (notice) return notice
  const isRestoring = action === 'restore'
  const work = async (tell: (progress: string) => void) => {
    const onProgress = (done: number) => tell(`${done} / ${names.length}`)
    try {
      if (isRestoring) taken.current = await restore(place, names, onProgress)
      else await deleteRecycled(place, names, onProgress)
    } catch (error) {
      logError(`The recycle bin cannot ${action} all`, LogCategory.DATABASE, error)
      throw error
    }
  }
  return (
    <PopupModalComponent
      labelName={strings.ModalComponent.ALERT}
      descriptionName={[
        isRestoring ? texts.RESTOREMESSAGE : texts.PERMENENTDELETEMESSAGE,
        String(names.length),
        textsOf(place).count,
      ]}
      errorMessage={isRestoring && isProjectMissing ? texts.RESTOREWARNING : undefined}
      onpressOK={() => void carryOut(work)}
      onpressCancel={onCancel}
    />
  )
}
