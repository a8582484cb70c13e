import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { ActionButton } from '../../ui/ActionButton'
import { percentOf, useWork } from '../../ui/frames/useWork'
import { IMAGE_CONSTANT } from '../../ui/images'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import styles from './AppStorageScreen.module.css'
import { saveBackup } from './backup'

export function BackupSection() {
  const texts = strings.StorageComponent
  const [isRunning, setRunning] = useState(false)
  const [outcome, setOutcome] = useState<'success' | 'failure'>()
  const { notice, carryOut } = useWork(() => {}, { title: texts.BACKUPBTN, canCancel: true })

  const start = () =>
    carryOut(async (tell, signal) => {
      setRunning(true)
      try {
        await saveBackup({ signal, onProgress: share => tell(percentOf(share)) })
        logInfo('Backup successfully. in backup internal storage.')
        setOutcome('success')
      } catch (error) {
        signal.throwIfAborted()
        logError('ZIP CREATION ERROR:: ', LogCategory.ACTION, error)
        logInfo('Backup Failed. in backup internal storage.')
        setOutcome('failure')
      } finally {
        setRunning(false)
      }
    })
  // A browser has told where the file is, and makes its folder.
  const isBrowser = platform.device.system === 'web'
  const messages = {
    success: [texts.DATABACKUPSUCCESS, isBrowser ? undefined : texts.FILESAVED],
    failure: isBrowser
      ? [strings.Toast.FAILTOSAVEDFILE, strings.MasterDataScreen.SOMETHINGWENTWRONG]
      : [texts.FOLDERCOPYTOSTFAILED],
  }
  const [title, description] = outcome ? messages[outcome] : []
  return (
    <Section title={texts.BACKUPLABEL}>
      <div className={styles.action}>
        <ActionButton
          label={isRunning ? texts.BACKUPPROGRESSBTN : texts.BACKUPBTN}
          icon={IMAGE_CONSTANT.BackupIcon}
          onPress={() => void start()}
          testID="StorageBackup"
        />
      </div>
      {notice}
      {outcome && (
        <PopupModalComponent
          labelName={title}
          descriptionName={description}
          onpressOK={() => setOutcome(undefined)}
        />
      )}
    </Section>
  )
}
