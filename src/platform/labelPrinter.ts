import { Capacitor, registerPlugin } from '@capacitor/core'

export interface LabelPrinter {
  /** Resolves once the printer at the address has printed the label. */
  printLabel(address: string, label: string): Promise<void>
}

/** The printer maker's module, which a shell may bring. */
const NAME = 'BrotherPrintModule'

interface BrotherPrintModule {
  printLabel(options: { ipAddress: string; label: string; copies: string | null }): Promise<void>
}

export function createLabelPrinter(): LabelPrinter {
  const printer = registerPlugin<BrotherPrintModule>(NAME)
  return {
    async printLabel(ipAddress, label) {
      if (!Capacitor.isPluginAvailable(NAME)) {
        throw new Error(
          `The native module '${NAME}' is not available.\nAndroid: register it in MainActivity.`,
        )
      }
      await printer.printLabel({ ipAddress, label, copies: null })
    },
  }
}
