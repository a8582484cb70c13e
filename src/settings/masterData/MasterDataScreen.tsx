import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { store, useAppSelector } from '../../core/store'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { platform } from '../../platform/platform'
import { Path } from '../../storage/paths'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomDropdown } from '../../ui/CustomDropdown'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { Remark } from '../../ui/Remark'
import { Section } from '../../ui/Section'
import { type ImportOutcome, importMasterData } from './importMasterData'
import styles from './MasterDataScreen.module.css'
import { findKind, masterDataKeys, masterDataKinds, storedTextOf } from './masterDataKinds'

declare module '../../ui/navigation' {
  interface Routes {
    MasterDataScreen: undefined
  }
}

const complain = () =>
  ToastService.show(strings.MasterDataScreen.SOMETHINGWENTWRONG, 'error', ToastTime.LONG)

/** Hands out a file that shows what an import must look like. */
async function shareTemplate(name: string): Promise<void> {
  try {
    const text = await platform.assets.readText(`${Path.BrandFolderName}/CSVFORMAT/${name}`)
    await platform.files.write(name, text)
    const { SHARECSVFILE } = strings.MasterDataScreen
    if ((await platform.share.shareFile(name, SHARECSVFILE)) === 'failed') complain()
  } catch (error) {
    logError('The template cannot be handed out', LogCategory.ACTION, error)
    complain()
  }
}

/** What the last file has brought. */
function ImportRemark({
  name,
  rows,
  added,
  gradesWithoutCable = [],
}: Exclude<ImportOutcome, { refusal: unknown }>) {
  const { NOCABLEOFGRADE, ROWSADDED, ROWSLEFTOUT } = strings.MasterDataScreen
  return (
    <>
      <Remark icon={IMAGE_CONSTANT.PassCircle} testID="ImportedRows">
        {formatString(ROWSADDED, name, added, rows)} {added < rows && ROWSLEFTOUT}
      </Remark>
      {gradesWithoutCable.length > 0 && (
        <Remark testID="GradesWithoutCable">
          {formatString(NOCABLEOFGRADE, gradesWithoutCable.join(', '))}
        </Remark>
      )}
    </>
  )
}

/** Adds cables, connectors and limits of the user's own to those that jobs can choose. */
export default function MasterDataScreen() {
  const texts = strings.MasterDataScreen
  const stored = useAppSelector(state => state.settingInfo.masterDataBaseValue)
  const kind = findKind(stored)
  const kindText = kind ? texts[kind] : stored
  const [alert, setAlert] = useState<{ title: string; text: string }>()
  const [outcome, setOutcome] = useState<ImportOutcome>()
  const [isBusy, setBusy] = useState(false)

  const kinds = masterDataKeys.map(value => ({ value, label: texts[value] }))
  const askForKind = () => setAlert({ title: texts.TITLESELECT, text: texts.UPLOADFILETYPE })

  const importFile = async () => {
    if (!kind) return askForKind()
    logInfo('Document picker file name in master database', LogCategory.ACTION, kindText)
    setOutcome(undefined)
    try {
      const file = await platform.filePicker.pick([])
      if (!file) return logError('Document PickerFile selection cancelled')
      setBusy(true)
      const found = await importMasterData(kind, file)
      if ('refusal' in found) {
        setAlert({ title: texts.TITLEFAILED, text: texts[found.refusal] })
      } else {
        setOutcome(found)
        ToastService.show(texts.FILESTOREDSUCCESSFULLY, 'success', ToastTime.LONG)
      }
    } catch (error) {
      logError('Error picking document in master database', LogCategory.ACTION, error)
      complain()
    } finally {
      setBusy(false)
    }
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.Setting_screen.SETTING} />
      <main className={styles.content} data-testid="MasterDataScreen">
        <Section title={texts.UPLOADMASTERDATA}>
          <div className={styles.choice}>
            <CustomDropdown
              data={kinds}
              selectedItem={kinds.find(({ value }) => value === kind)}
              onSelect={({ value }) => {
                store.dispatch({ type: 'MASTERDATABASE_VALUE', payload: storedTextOf(value) })
                setOutcome(undefined)
              }}
              placeholder={stored}
              label={texts.UPLOADMASTERDATA}
              containerStyle={{ maxHeight: 'none' }}
              testID="MasterDataKind"
            />
            <ActionButton
              tag="negative"
              icon={IMAGE_CONSTANT.UpdateAvailable}
              label={texts.DOWNLOADSAMPLE + kindText + texts.FILE}
              onPress={() => (kind ? shareTemplate(masterDataKinds[kind].template) : askForKind())}
              testID="DownloadTemplate"
            />
          </div>
        </Section>
        {outcome && 'added' in outcome && <ImportRemark {...outcome} />}
      </main>
      <div className={styles.foot}>
        <ActionButton
          icon={IMAGE_CONSTANT.Docs}
          label={formatString(texts.SELECTFILE, kindText)}
          onPress={importFile}
          isLoading={isBusy}
          testID="ImportMasterData"
        />
      </div>
      <HomeBottomTabInner />
      {alert && (
        <PopupModalComponent
          labelName={alert.title}
          descriptionName={alert.text}
          onpressOK={() => setAlert(undefined)}
          onpressCancel={() => setAlert(undefined)}
        />
      )}
    </CustomScreen>
  )
}
