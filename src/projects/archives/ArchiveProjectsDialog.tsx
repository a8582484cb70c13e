import { LogCategory } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { logInfo } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { archiveProject } from '../../repositories/archiving'
import { ActionButton } from '../../ui/ActionButton'
import { useWork } from '../../ui/frames/useWork'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Modal } from '../../ui/Modal'
import { useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { ProjectDialogProps } from '../projectList'
import { workThrough } from '../workThrough'
import styles from './ArchiveProjectsDialog.module.css'

/** Archives the selected projects, and leads to those that were archived before. */
export function ArchiveProjectsDialog({ projects, onClose }: ProjectDialogProps) {
  const navigation = useNavigation()
  const texts = strings.ProjectArchive
  const { notice, carryOut } = useWork(onClose, { title: texts.ARCHIVEPROJECTBTN, canCancel: true })
  const current = useCurrent(() => CurrentProfile.Project.Name)
  const names = projects.map(({ Name }) => Name)

  const archive = workThrough(names, async (name, watch) => {
    await archiveProject(name, watch)
    logInfo(`Projects archived & deleted: ${name}`, LogCategory.DATABASE)
  })
  const start = () =>
    carryOut(async (tell, cancelled) => {
      const faults = await archive(tell, cancelled)
      if (faults) return faults
      const { PROJECTARCHIVEDSUCCESSFULLY } = strings.ProjectList_screen
      ToastService.show(PROJECTARCHIVEDSUCCESSFULLY, 'success', ToastTime.LONG)
    })

  if (notice) return notice
  if (names.includes(current)) {
    return (
      <PopupModalComponent
        labelName={texts.ARCHIVEALERT}
        descriptionName={texts.ARCHIVEMESSAGE}
        onpressOK={onClose}
      />
    )
  }
  const title = `${texts.ARCHIVEBTN} / ${texts.UNARCHIVEBTN}`
  return (
    <Modal label={title} testID="ArchiveDialog">
      <div className={styles.card}>
        <h2 className={styles.title}>{title}</h2>
        {names.length === 0 && <strong>{texts.NOPROJECTSELECTED}</strong>}
        {names.length === 1 && (
          <p>
            <strong>{texts.PROJECTNAME}</strong> {names[0]}
          </p>
        )}
        <div className={styles.choices}>
          <div className={styles.choice}>
            <p>{texts.ARCHIVEPROJECTLABEL}</p>
            <ActionButton
              label={texts.ARCHIVEPROJECTBTN}
              icon={IMAGE_CONSTANT.ArchivesIcon}
              disabled={names.length === 0}
              onPress={() => void start()}
              testID="ArchiveProject"
            />
          </div>
          <div className={styles.choice}>
            <p>{texts.VIEWALLARCHIVELABEL}</p>
            <ActionButton
              tag={names.length > 0 ? 'negative' : 'positive'}
              label={texts.ARCHIVEVIEWBTN}
              icon={IMAGE_CONSTANT.ViewArchiveProject}
              onPress={() => {
                onClose()
                navigation.navigate('ArchiveProjectList')
              }}
              testID="ViewArchive"
            />
          </div>
        </div>
        <ActionButton
          tag="negative"
          label={strings.ModalComponent.CANCEL}
          onPress={onClose}
          testID="ArchiveCancel"
        />
      </div>
    </Modal>
  )
}
