import { Capacitor, registerPlugin } from '@capacitor/core'

/** A printer that answered a search of the Wi-Fi network. */
export interface FoundPrinter {
  ipAddress: string
  macAddress: string
  modelName: string
  currentBatteryPercentage: number
  maxBatteryPercentage: number
}

export interface LabelPrinter {
  /** False while the app comes without the printer maker's module: then all else rejects. */
  isAvailable(): boolean
  startWiFiPrinterSearch(seconds: number): Promise<FoundPrinter[]>
  /** Resolves once the printer at the address has printed the label. */
  printLabel(address: string, label: string, copies?: number): Promise<void>
  /** Rejects when the printer cannot be reached. */
  getBatteryInfo(address: string): Promise<unknown>
  disconnectPrinter(address: string): Promise<unknown>
}

/** The printer maker's module, which a shell may bring. */
const NAME = 'BrotherPrintModule'

const MISSING = `The native module '${NAME}' is not available.
Android: register it in MainActivity.
iOS: link it to the app and register it in the bridge view controller.`

interface BrotherPrintModule {
  startWiFiPrinterSearch(options: { seconds: number }): Promise<{ printers: FoundPrinter[] }>
  printLabel(options: { ipAddress: string; label: string; copies: string | null }): Promise<void>
  getBatteryInfo(options: { ipAddress: string }): Promise<unknown>
  disconnectPrinter(options: { ipAddress: string }): Promise<unknown>
}

export function createLabelPrinter(): LabelPrinter {
  const registered = registerPlugin<BrotherPrintModule>(NAME)
  const isAvailable = () => Capacitor.isPluginAvailable(NAME)
  const printer = (): BrotherPrintModule => {
    if (!isAvailable()) throw new Error(MISSING)
    return registered
  }
  return {
    isAvailable,
    startWiFiPrinterSearch: async seconds =>
      (await printer().startWiFiPrinterSearch({ seconds })).printers,
    printLabel: async (ipAddress, label, copies) =>
      printer().printLabel({ ipAddress, label, copies: copies === undefined ? null : `${copies}` }),
    getBatteryInfo: async ipAddress => printer().getBatteryInfo({ ipAddress }),
    disconnectPrinter: async ipAddress => printer().disconnectPrinter({ ipAddress }),
  }
}
