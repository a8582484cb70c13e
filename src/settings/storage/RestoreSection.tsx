import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { DamagedZipError } from '../../platform/zipReader'
import { ActionButton } from '../../ui/ActionButton'
import { percentOf, useWork } from '../../ui/frames/useWork'
import { IMAGE_CONSTANT } from '../../ui/images'
import { PleaseWait } from '../../ui/PleaseWait'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Section } from '../../ui/Section'
import styles from './AppStorageScreen.module.css'
import { NoBackupError, restoreBackup } from './backup'

function reasonOf(error: unknown): string {
  if (error instanceof NoBackupError) return strings.StorageComponent.FOLDERRESTOREDFAILED
  if (error instanceof DamagedZipError) return strings.Alert.SOMETHINGWENTWRONGFILEISCORRUPTED
  return strings.Toast.DATARESTOREDFAILED
}

export function RestoreSection() {
  const { RESTOREBTN } = strings.StorageComponent
  const { RESTORINGDATA, SELECTFILETORESTORE, OVERWRITEINFO } = strings.BackupRestoreScreen
  const [chosen, setChosen] = useState<File>()
  const [isReplacing, setReplacing] = useState(false)
  const { notice, carryOut } = useWork(() => {}, { title: RESTOREBTN, canCancel: true })

  const leave = () => setChosen(undefined)
  const choose = async () => setChosen(await platform.filePicker.pick(['.zip', 'application/zip']))
  const restore = (backup: File) => {
    leave()
    void carryOut(async (tell, signal) => {
      const onProgress = (share: number) => tell(percentOf(share), RESTORINGDATA)
      try {
        await restoreBackup(backup, { signal, onProgress, onReplace: () => setReplacing(true) })
      } catch (error) {
        signal.throwIfAborted()
        logError('The data stay as they were', LogCategory.ACTION, error)
        return reasonOf(error)
      } finally {
        setReplacing(false)
      }
    })
  }
  return (
    <Section title={SELECTFILETORESTORE}>
      <div className={styles.action}>
        <ActionButton
          tag="negative"
          label={RESTOREBTN}
          icon={IMAGE_CONSTANT.RestoreIcon}
          onPress={() => void choose()}
          testID="StorageRestore"
        />
      </div>
      {chosen && (
        <PopupModalComponent
          labelName={RESTOREBTN}
          descriptionName={chosen.name}
          errorMessage={OVERWRITEINFO}
          onpressOK={() => restore(chosen)}
          onpressCancel={leave}
          disableBackClose={false}
          onRequestClose={leave}
        />
      )}
      {isReplacing ? <PleaseWait title={RESTOREBTN} /> : notice}
    </Section>
  )
}
