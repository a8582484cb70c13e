import { useEffect, useState } from 'react'
import { LogCategory } from '../../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../../core/current'
import { logError } from '../../core/log'
import { PrinterInfoModel } from '../../core/records'
import { ToastService, ToastTime } from '../../core/toastService'
import { LabelPrinterService } from '../../drivers/labelPrinterService'
import { strings } from '../../i18n/strings'
import type { FoundPrinter } from '../../platform/labelPrinter'

const SEARCH_TIME = 7

/** Replaces the printer of the moment, and nothing else. */
function setPrinter(printer: Partial<PrinterInfoModel> = {}): void {
  const PrinterInfo = Object.assign(new PrinterInfoModel(), printer)
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo })
}

/** Answers whether the printer is there. Then it is the connected one. */
async function connectPrinter(found: FoundPrinter): Promise<boolean> {
  try {
    await LabelPrinterService.getBatteryInfo(found.ipAddress)
  } catch (error) {
    logError('The printer does not answer', LogCategory.ACTION, error)
    return false
  }
  setPrinter({
    IsConnected: true,
    IpAdress: found.ipAddress,
    MacAddress: found.macAddress,
    Model: found.modelName,
    CurrentBatteryPercentage: found.currentBatteryPercentage,
    MaxBatteryPercentage: found.maxBatteryPercentage,
  })
  const text = found.modelName + strings.Toast.PRINTERCONNECTEDSUCCESSFULLY
  ToastService.show(text, 'success', ToastTime.LONG)
  return true
}

export function disconnectPrinter(): void {
  // It may be switched off; the app lets go of it all the same.
  LabelPrinterService.disconnectPrinter(CurrentDeviceInfo.PrinterInfo?.IpAdress ?? '').catch(
    () => {},
  )
  setPrinter()
}

/** The printers of the network. It looks for them once by itself, where the app can print. */
export function usePrinters() {
  const [printers, setPrinters] = useState<FoundPrinter[]>([])
  const [work, setWork] = useState<'scanning' | 'connecting' | null>(null)

  const scan = async () => {
    setWork('scanning')
    try {
      setPrinters(await LabelPrinterService.startWiFiPrinterSearch(SEARCH_TIME))
    } catch (error) {
      logError('No search for printers', LogCategory.ACTION, error)
      setPrinters([])
    }
    setWork(null)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each visit
  useEffect(() => void (LabelPrinterService.isAvailable() && scan()), [])

  const connect = async (printer: FoundPrinter): Promise<boolean> => {
    setWork('connecting')
    const isConnected = await connectPrinter(printer)
    setWork(null)
    return isConnected
  }
  return { printers, work, scan, connect }
}
