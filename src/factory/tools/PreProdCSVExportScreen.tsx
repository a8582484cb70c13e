import { useEffect, useRef, useState } from 'react'
import { logError, toJson } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { FinishedFile } from '../../reports/options/FinishedFile'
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

/** Gets the list of all devices that were made. */
export default function PreProdCSVExportScreen() {
  const [isExporting, setExporting] = useState(false)
  /** Of a list that waits for another tap. */
  const [path, setPath] = useState<string>()
  const closing = useRef<AbortController>(undefined)
  useEffect(() => () => closing.current?.abort(), [])

  const handOver = async (way: 'openFile' | 'shareFile', list: string) => {
    setPath(undefined)
    const name = list.replace(/\.csv$/, '')
    const { share } = platform
    const outcome = await (way === 'shareFile' ? share.shareFile(list, name) : share.openFile(list))
    if (outcome === 'failed') tellFailure()
  }
  const exportList = async () => {
    closing.current = new AbortController()
    const { signal } = closing.current
    setExporting(true)
    try {
      const list = await fetchDeviceList(signal)
      if (platform.share.needsTap()) setPath(list)
      else await handOver('shareFile', list)
    } catch (error) {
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
        </Section>
      </main>
      <HomeBottomTabInner />
      {path && (
        <FinishedFile
          path={path}
          onHandOver={way => void handOver(way, path)}
          onClose={() => setPath(undefined)}
        />
      )}
    </CustomScreen>
  )
}
