import { CurrentDeviceInfo } from '../core/current'
import type { FoundPrinter, LabelPrinter } from '../platform/labelPrinter'
import { platform } from '../platform/platform'

const USUAL_SEARCH = 10

let search: Promise<FoundPrinter[]> | undefined

/** The one object through which the app reaches its label printer. */
export const LabelPrinterService = {
  isAvailable: () => platform.labelPrinter.isAvailable(),
  /** Who asks while a search runs gets the answer of that one. */
  startWiFiPrinterSearch: (seconds = USUAL_SEARCH) => {
    search ??= platform.labelPrinter.startWiFiPrinterSearch(seconds).finally(() => {
      search = undefined
    })
    return search
  },
  printLabel: (...label) => platform.labelPrinter.printLabel(...label),
  getBatteryInfo: address => platform.labelPrinter.getBatteryInfo(address),
  disconnectPrinter: address => platform.labelPrinter.disconnectPrinter(address),
} satisfies LabelPrinter

/** The address of the connected printer; undefined while there is none. */
export function findPrinter(): string | undefined {
  const { IsConnected, IpAdress } = CurrentDeviceInfo.PrinterInfo ?? {}
  return (IsConnected && IpAdress) || undefined
}
