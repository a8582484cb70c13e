import { LiveValue } from '../../../core/liveValue'
import { logInfo, toJson } from '../../../core/log'
import { ToastService, ToastTime } from '../../../core/toastService'
import { formatDecimalNumber } from '../../../i18n/decimals'
import { decodeText } from '../../../i18n/decodeText'
import { strings } from '../../../i18n/strings'
import { formatString } from '../../../i18n/texts'
import { platform } from '../../../platform/platform'
import { clearMPOWiremapStatus } from '../../../tester/wiremapWatch'
import { goldenTexts } from './benchTexts'
import { fetchMPOCalibrationRanges, fetchMPODarkVoltageRange } from './calibrationRanges'
import { saveMPOGoldenDeviceReadings } from './cloudReadings'
import { isDarkBusy } from './darkVoltage'
import {
  createCalibrationRows,
  defaultColumnNames,
  type ImportedReading,
  isSavedWebPageSnapshot,
  isSupportedCsvFile,
  isWithinRange,
} from './goldenFile'
import { isWriting, MpoBench } from './mpoBench'

const fileKinds = [
  '.csv',
  'text/csv',
  'text/comma-separated-values',
  // So do phones with a spreadsheet app call such files.
  'application/vnd.ms-excel',
]

const tellError = (text: string, time: number = ToastTime.LONG): void =>
  ToastService.show(text, 'error', time)

/** Why a file is not taken. */
class Refusal extends Error {
  constructor(
    text: string,
    readonly time?: number,
  ) {
    super(text)
  }
}

const isZip = (bytes: ArrayBuffer): boolean =>
  String(new Uint8Array(bytes.slice(0, 4))) === '80,75,3,4'

async function readFile(file: File): Promise<ImportedReading[]> {
  const texts = goldenTexts()
  if (!isSupportedCsvFile(file)) throw new Refusal(texts.UNSUPPORTED_FILE_TYPE, ToastTime.SHORT)
  const bytes = await file.arrayBuffer()
  // A workbook under another name.
  if (isZip(bytes)) throw new Refusal(texts.IMPORT_FAILED)
  const text = decodeText(bytes)
  if (isSavedWebPageSnapshot(text)) throw new Refusal(texts.INVALID_CSV_CONTENT)
  const rows = createCalibrationRows(text, await fetchMPOCalibrationRanges(texts))
  if (rows.length > 0) return rows
  const [first, second, last] = defaultColumnNames
  throw new Refusal(formatString(texts.NO_READINGS_FOUND, `${first}, ${second} and ${last}`))
}

interface FileState {
  isImporting: boolean
  /** Of what was imported last. */
  name: string
  importedAt: string
  /** Readings that keep the whole table from being written, a line each. */
  outOfRange?: string
}

/** Makes the connected MPO tester one by which others are calibrated. */
export class GoldenCalibration {
  readonly file = new LiveValue<FileState>({ isImporting: false, name: '', importedAt: '' })
  readonly bench = new MpoBench<ImportedReading>({
    texts: goldenTexts,
    readDarkRange: () => fetchMPODarkVoltageRange(goldenTexts()),
    pauseMs: 1000,
    needsDarkVoltage: true,
    askForLight: () => tellError(goldenTexts().WAITING_FOR_ADC),
    save: written => saveMPOGoldenDeviceReadings([written]),
    saveAll: saveMPOGoldenDeviceReadings,
  })

  private get isBusy(): boolean {
    const { state, dark } = this.bench
    return (
      this.file.read().isImporting || isWriting(state.read()) || isDarkBusy(dark.state.read().run)
    )
  }

  /** What was imported before stays until there is something in its place. */
  async importCalibrationFile(): Promise<void> {
    if (!(await platform.network.isOnline())) return tellError(goldenTexts().INTERNET_REQUIRED)
    const file = await platform.filePicker.pick(fileKinds)
    if (!file || this.isBusy) return
    this.file.change({ isImporting: true })
    try {
      const rows = await readFile(file)
      this.bench.takeRows(rows)
      // The golden light is connected only now.
      clearMPOWiremapStatus('Readings of a golden device were imported')
      const name = file.name || goldenTexts().SELECTED_FILE
      this.file.change({ name, importedAt: new Date().toLocaleString() })
      ToastService.show(goldenTexts().FILE_IMPORTED)
    } catch (error) {
      logInfo(`The golden device's readings are not imported | ${toJson(error)}`)
      const { message, time } = error as Refusal
      tellError(message || goldenTexts().IMPORT_FAILED, time)
    } finally {
      this.file.change({ isImporting: false })
    }
  }

  async saveAllMPOCalibration(onRow: (row: ImportedReading) => void): Promise<void> {
    const { rows } = this.bench.state.read()
    if (this.isBusy || rows.length === 0) return
    const [first, ...others] = rows.filter(row => !isWithinRange(row))
    if (!first) return this.bench.writeAll(onRow)
    onRow(first)
    this.file.change({ outOfRange: [first, ...others].map(describeOutOfRange).join('\n') })
  }

  dismissNotice(): void {
    this.file.change({ outOfRange: undefined })
  }
}

function describeOutOfRange({ channelNumber, wavelength, referencePower, range }: ImportedReading) {
  const { CHANNEL_NUMBER, READING, MIN, MAX } = strings.MPOGoldenDeviceCalibration
  const figures = [
    `${READING} ${formatDecimalNumber(referencePower, 2)}`,
    `${MIN} ${formatDecimalNumber(range.minLimit, 2)}`,
    `${MAX} ${formatDecimalNumber(range.maxLimit, 2)}`,
  ]
  return `${formatString(CHANNEL_NUMBER, channelNumber)}, ${wavelength} nm: ${figures.join(', ')}`
}
