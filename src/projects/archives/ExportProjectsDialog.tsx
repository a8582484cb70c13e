import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { platform } from '../../platform/platform'
import { exportProjects } from '../../repositories/archiving'
import { discardExports } from '../../repositories/exports'
import { ProjectRepo } from '../../repositories/projectRepo'
import { isValidProjectOrJobName } from '../../storage/fileNames'
import { NameDialog } from '../../ui/frames/NameDialog'
import { percentOf, useWork, type Work } from '../../ui/frames/useWork'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { ProjectDialogProps } from '../projectList'

/** Waits for the tap without which a browser hands nothing over. */
interface Offer {
  fileName: string
  answer: (isWanted: boolean) => void
}

/** Makes one file of projects and hands it to another app. */
export function ExportProjectsDialog({ projects, onClose }: ProjectDialogProps) {
  const texts = strings.ModalComponent
  const { notice, carryOut } = useWork(onClose, {
    title: texts.EXPORTSELECTEDPROJECTS,
    canCancel: true,
  })
  const [offer, setOffer] = useState<Offer>()
  const names = projects.map(({ Name }) => Name)

  const isWanted = (fileName: string): Promise<boolean> =>
    new Promise(resolve => {
      const answer = (isYes: boolean) => {
        setOffer(undefined)
        resolve(isYes)
      }
      if (platform.share.needsTap()) setOffer({ fileName, answer })
      else resolve(true)
    })

  const exportAs =
    (name: string): Work =>
    async (tell, signal) => {
      const fileName = `${name}.mvx`
      tell(formatString(texts.EXPORT_PROJECTS_SELECTED, names.length), texts.EXPORT_PREPARING)
      const onProgress = (share: number, file?: string) => {
        const project = file?.split('/')[1]
        const text = project
          ? formatString(texts.EXPORT_COPYING_PROJECT, names.indexOf(project) + 1, names.length)
          : texts.EXPORT_CREATING_FILE
        tell(`${project ?? fileName} · ${percentOf(share)}`, text)
      }
      let isStillRead = false
      try {
        const path = await exportProjects(names, fileName, { onProgress, signal })
        if (!(await isWanted(fileName))) return undefined
        tell(fileName, texts.EXPORT_OPENING_SHARE_OPTIONS)
        const outcome = await platform.share.shareFile(path)
        if (outcome === 'failed') throw new Error('The export is not handed over')
        if (outcome !== 'cancelled') {
          ToastService.show(strings.Alert.SUCCESSFULLYEXPORTED, 'success', ToastTime.LONG)
        }
        isStillRead = platform.share.mayStillRead(outcome)
        return undefined
      } finally {
        if (!isStillRead) await discardExports()
      }
    }
  const start = (name: string) =>
    carryOut(async (tell, signal) => {
      try {
        return await exportAs(name)(tell, signal)
      } catch (error) {
        signal.throwIfAborted()
        logError('Error while sharing projects...', LogCategory.DATABASE, error)
        const left = await ProjectRepo.getAllProjectNames().catch(() => names)
        const missing = names.filter(each => !left.includes(each)).map(each => `\n**${each}**`)
        return strings.Alert.FAILEDTOEXPORT + missing.join('')
      }
    })

  if (offer) {
    return (
      <PopupModalComponent
        labelName={texts.EXPORTSELECTEDPROJECTS}
        descriptionName={offer.fileName}
        okButtonText={strings.SummaryAutoTestScreen.INSPECTION_SHARE}
        onpressOK={() => offer.answer(true)}
        onpressCancel={() => offer.answer(false)}
      />
    )
  }
  if (notice) return notice
  return (
    <NameDialog
      title={texts.EXPORTSELECTEDPROJECTS}
      labelName={texts.ENTERFILENAME}
      description={texts.EXPORTEDMVXFILEINFO}
      placeholder={texts.TYPEHERE}
      name=""
      carryOut={async name => {
        if (!isValidProjectOrJobName(name)) return strings.ProjectList_screen.VALIDATION
        void start(name)
        return ''
      }}
      onClose={onClose}
    />
  )
}
