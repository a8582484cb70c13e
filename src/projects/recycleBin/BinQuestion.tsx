/*
 * Asks whether the named things in one place of the recycle bin are to come back or be deleted,
 * and then does it. After the user agrees, `useWork` runs the work and its notice takes the place
 * of the question. The names whose places were taken are kept in a ref until `onEnd` gets them.
 */
import { useRef } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { strings } from '../../i18n/strings'
import { ProjectRepo } from '../../repositories/projectRepo'
import { deleteRecycled, type Place } from '../../repositories/recycleBin'
import { useFound } from '../../ui/frames/useFound'
import { useWork } from '../../ui/frames/useWork'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { restore, textsOf } from './binList'

/** True for a job that would bring a project along, as its own has another name by now or is gone. */
const isProjectMissing = async ({ ProjectName, ProfileName }: Place): Promise<boolean> =>
  ProjectName !== undefined &&
  !ProfileName &&
  !(await ProjectRepo.getAllProjectNames()).includes(ProjectName)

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
  // A ref, as the work fills it and `onEnd` reads it later without a render in between being
  // needed. Deleting never fills it, so the list is empty then.
  const taken = useRef<readonly string[]>([])
  const bringsProject = useFound<boolean>(async tell => tell(await isProjectMissing(place)))
  const { notice, carryOut } = useWork(() => onEnd(taken.current))
  // Stands after all hooks, which must run in the same order on every render.
  if (notice) return notice
  const isRestoring = action === 'restore'
  const work = async (tell: (progress: string) => void) => {
    const onProgress = (done: number) => tell(`${done} / ${names.length}`)
    try {
      if (isRestoring) taken.current = await restore(place, names, onProgress)
      else await deleteRecycled(place, names, onProgress)
    } catch (error) {
      // Logged and thrown again, so that `carryOut` learns of the failure, too.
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
      errorMessage={isRestoring && bringsProject ? texts.RESTOREWARNING : undefined}
      onpressOK={() => void carryOut(work)}
      onpressCancel={onCancel}
    />
  )
}
