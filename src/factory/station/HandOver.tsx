import { useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logError, toJson } from '../../core/log'
import { pause } from '../../core/pause'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { ActionButton } from '../../ui/ActionButton'
import { PleaseWait, type PleaseWaitProps } from '../../ui/PleaseWait'
import type { CalibrationAllData } from '../calibration/calibrationData'
import { writeTestData } from './exportFile'
import type { Station } from './station'
import { isComplete } from './steps'

/** So long the operator can read that the file is there. */
const READING_MS = 1000

interface HandOverProps {
  station: Station
  /** Lets the device go, and leads on: to the next one, or where the operator wants to be. */
  onLeave: (to?: 'scan') => Promise<unknown>
}

interface ExportProps extends HandOverProps {
  calibrationData?: CalibrationAllData
}

/** Ends the work on a fiber device: its file goes to the phone's downloads. */
export function ExportButton({ station, calibrationData, onLeave }: ExportProps) {
  const [isExporting, setExporting] = useState(false)
  useLiveValue(station.state)
  const isReady = isComplete(station)
  const exportTestData = async () => {
    // Until the device has gone: a second tap must not write a second file.
    setExporting(true)
    const { FILESAVESUCCESSFULLY, FAILTOSAVEDFILE } = strings.Toast
    try {
      await platform.documents.download(writeTestData(station.device, calibrationData))
      ToastService.show(FILESAVESUCCESSFULLY, 'success', ToastTime.LONG)
      await pause(READING_MS)
      await onLeave()
    } catch (error) {
      logError(`No file of the device | ${toJson(error)}`)
      ToastService.show(FAILTOSAVEDFILE, 'error', ToastTime.LONG)
    }
    setExporting(false)
  }
  return (
    <ActionButton
      label={strings.PreProdTestScreen.EXPORTTESTDATA}
      disabled={!isReady}
      isLoading={isExporting}
      onPress={exportTestData}
      testID="exportTestData"
    />
  )
}

/** Ends the work on a copper device: its record goes back to the maker's cloud. */
export function UploadButton({ station, onLeave }: HandOverProps) {
  /** Nobody leaves meanwhile: the record is only here, and the cloud may not take it. */
  const [wait, setWait] = useState<PleaseWaitProps>()
  useLiveValue(station.state)
  useLiveValue(station.configuration.state)
  useLiveValue(station.document.state)
  const isReady = isComplete(station)
  const { UPLOADTESTDATA } = strings.PreProdTestScreen
  const uploadCopperTestDetails = async () => {
    const cancelling = new AbortController()
    setWait({ title: UPLOADTESTDATA, onCancel: () => cancelling.abort() })
    const { COPPERTDATASUCCESS, COPPERTDATAFAILED } = strings.Toast
    try {
      await station.document.upload(cancelling.signal)
      ToastService.show(COPPERTDATASUCCESS, 'success', ToastTime.LONG)
      setWait({ title: UPLOADTESTDATA })
      await onLeave('scan')
    } catch (error) {
      logError(`The tests of the device are not uploaded | ${toJson(error)}`)
      if (!cancelling.signal.aborted) ToastService.show(COPPERTDATAFAILED, 'error', ToastTime.LONG)
    }
    setWait(undefined)
  }
  return (
    <>
      <ActionButton
        label={UPLOADTESTDATA}
        disabled={!isReady}
        isLoading={wait !== undefined}
        onPress={uploadCopperTestDetails}
        testID="uploadCopperTestData"
      />
      {wait && <PleaseWait {...wait} />}
    </>
  )
}
