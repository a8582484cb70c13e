/*
 * Fetches the list of all devices, puts it among the user's downloads and then offers it to other
 * apps. For sharing, a second copy is written to the app's own files, which shareCopy removes once
 * it is no longer needed. Where sharing needs a tap of its own, the export stops at that point and
 * a second button finishes it. Leaving the screen aborts the fetch.
 */
import { useEffect, useRef, useState } from 'react'
import { logError, toJson } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { placeOfExport } from '../../repositories/exports'
import { inApp } from '../../storage/fileManager'
import { ActionButton } from '../../ui/ActionButton'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import cards from '../../ui/cards.module.css'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Section } from '../../ui/Section'
import { fetchDeviceList } from './deviceList'
import styles from './PreProdCSVExportScreen.module.css'

declare module '../../ui/navigation' {
  interface Routes {
    PreProdCSVExportScreen: undefined
  }
}

const tellFailure = (): void => ToastService.show(strings.Toast.FAILEDCSV, 'error', ToastTime.LONG)

/** Of what the user has among his downloads, for other apps. */
const placeOfCopy = (name: string): string => inApp(placeOfExport(name))

/**
 * The title is the name without its ending, so 'devices.csv' is shared as 'devices'; the file
 * itself keeps its full name.
 */
async function shareCopy(name: string): Promise<void> {
  const { share, files } = platform
  const copy = placeOfCopy(name)
  const outcome = await share.shareFile(copy, name.replace(/\.csv$/, ''))
  if (outcome === 'failed') tellFailure()
  // Another app may go on reading the file after the sharing has returned. Removing the copy then
  // would take it away in the middle of that, so it is left in place.
  if (!share.mayStillRead(outcome)) await files.remove(copy)
}

/** Gets the list of all devices that were made. */
export default function PreProdCSVExportScreen() {
  const [isExporting, setExporting] = useState(false)
  /** The name of the list that is among the downloads. */
  const [saved, setSaved] = useState<string>()
  /** Sharing it needs another tap. */
  const [isWaiting, setWaiting] = useState(false)
  // A ref, because the cleanup needs the controller of the latest export and a change of it should
  // not render anything.
  const closing = useRef<AbortController>(undefined)
  useEffect(() => () => closing.current?.abort(), [])

  const exportList = async () => {
    closing.current = new AbortController()
    const { signal } = closing.current
    const { documents, files, share } = platform
    setExporting(true)
    // Takes away the message and the share button of an earlier export, which would otherwise seem
    // to belong to this one.
    setSaved(undefined)
    setWaiting(false)
    try {
      const list = await fetchDeviceList(signal)
      await documents.download(list)
      // Set before any sharing, since the download is done by now: if the copy or the sharing
      // fails, the message about the saved file rightly stays.
      setSaved(list.name)
      // Else it would only be downloaded once more.
      if (share.canShare(list.name)) {
        await files.write(placeOfCopy(list.name), new Uint8Array(await list.arrayBuffer()))
        // Until that tap the copy stays in the app's files; it is the tap that calls shareCopy and
        // so gets it cleaned up.
        if (share.needsTap()) setWaiting(true)
        else await shareCopy(list.name)
      }
    } catch (error) {
      // Aborted means that the screen was left, so there is nobody to tell and no state to reset.
      if (signal.aborted) return
      logError(`No list of devices | ${toJson(error)}`)
      tellFailure()
    }
    setExporting(false)
  }
  const texts = strings.PreProdCSVScreen
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={texts.PREPRODCSV} />
      <main className={cards.cards} data-testid="PreProdCSVExportScreen">
        <Section title={texts.ALLDEVICESCOLLECTION}>
          <div className={styles.button}>
            <ActionButton
              icon={IMAGE_CONSTANT.ShareIcon}
              label={texts.CSVEXPORT}
              isLoading={isExporting}
              onPress={exportList}
              testID="ExportDevices"
            />
          </div>
          {saved && (
            <p role="status" className={styles.saved} data-testid="SavedList">
              <strong>{saved}</strong>
              {strings.Toast.FILESAVESUCCESSFULLY}
            </p>
          )}
          {saved && isWaiting && (
            <div className={styles.button}>
              <ActionButton
                tag="negative"
                label={strings.SummaryAutoTestScreen.INSPECTION_SHARE}
                onPress={() => {
                  // Hides the button before sharing starts, so that a second tap cannot ask for a
                  // copy that shareCopy may already have removed.
                  setWaiting(false)
                  void shareCopy(saved)
                }}
                testID="ShareDevices"
              />
            </div>
          )}
        </Section>
      </main>
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
