// Labels go to the printer one after another, whichever screen is open meanwhile.
import { LogCategory } from '../../core/constants'
import { LiveValue } from '../../core/liveValue'
import { logError } from '../../core/log'
import { type ToastKind, ToastService, ToastTime } from '../../core/toastService'
import { findPrinter, LabelPrinterService } from '../../drivers/labelPrinterService'
import { strings } from '../../i18n/strings'
import { oneAtATime } from '../../platform/oneAtATime'

export interface PrintRun {
  /** Of the label that is being printed, from 1 on. */
  position: number
  count: number
}

/** Null while nothing is printed. */
export const printRun = new LiveValue<PrintRun | null>(null)

let runs = 0
const inTurn = oneAtATime()

const tell = (text: string, kind: ToastKind) => ToastService.show(text, kind, ToastTime.LONG)

/** Why there is no printer. */
export const explainNoPrinter = (): string =>
  LabelPrinterService.isAvailable()
    ? strings.home_Autotest.PRINTERNOTCONNECTED
    : strings.PrinterSetupScreen.NOTAVAILABLEYET

/** Whatever is at the printer is still finished. */
export function stopPrinting(): void {
  runs++
  printRun.set(null)
}

/** Takes the place of a run that is still going on. */
export async function printSelectedLabels(labels: readonly string[]): Promise<void> {
  const address = findPrinter()
  if (!address) return tell(explainNoPrinter(), 'error')
  const run = ++runs
  const isWanted = () => run === runs
  const print = async (label: string, index: number) => {
    if (!isWanted()) return
    printRun.set({ position: index + 1, count: labels.length })
    await LabelPrinterService.printLabel(address, label)
  }
  printRun.set({ position: 1, count: labels.length })
  try {
    for (const [index, label] of labels.entries()) await inTurn(() => print(label, index))
    if (isWanted()) tell(strings.Toast.PRINTINGSUCCESSFULLY, 'success')
  } catch (error) {
    logError('A label is not printed', LogCategory.ACTION, error)
    tell(strings.Toast.PRINTINGUNSUCCESSFULL, 'error')
  }
  if (isWanted()) printRun.set(null)
}
