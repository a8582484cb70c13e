import { LiveValue } from '../../core/liveValue'
import { logError, toJson } from '../../core/log'
import { strings } from '../../i18n/strings'
import { sendToCloudFunction } from '../cloudFunctions'
import type { DeviceUnderTest } from '../deviceUnderTest'
import { describeMissingSerial } from '../missingSerial'
import { fieldsOf, type LengthConstants } from './copperRanges'

/** What the station adds to a document; the rest passes through as the cloud sent it. */
export const measuredSections = ['calibration_test', 'auto_test', 'auto_test_200'] as const
export type MeasuredSection = (typeof measuredSections)[number]

export interface SectionContent {
  status: 'PASS' | 'FAIL'
  performed: true
  [detail: string]: unknown
}

export interface HardwareTest {
  test?: string
  description?: string
  pass?: unknown
}

export interface ProductionTests extends Partial<Record<MeasuredSection, SectionContent>> {
  test_results?: HardwareTest[]
  summary?: Partial<Record<'passed' | 'failed' | 'skipped' | 'not_run', number>> & {
    overall_status?: string
  }
  [other: string]: unknown
}

const testsOf = ({ test_results: tests }: ProductionTests): HardwareTest[] =>
  Array.isArray(tests) ? tests : []

/** Whether the device has passed all that was tested before it came to the station. */
export function validateCopperTestDetails(document: ProductionTests): boolean {
  const tests = testsOf(document)
  const status = document.summary?.overall_status
  const isPassed = status === undefined || status === 'PASS'
  return tests.length > 0 && tests.every(({ pass }) => pass === true) && isPassed
}

function withOverallStatus(document: ProductionTests): ProductionTests {
  const isPassed =
    testsOf(document).every(({ pass }) => pass === true) &&
    measuredSections.every(name => {
      const section = document[name]
      return !section || (section.performed && section.status === 'PASS')
    })
  return {
    ...document,
    summary: { ...document.summary, overall_status: isPassed ? 'PASS' : 'FAIL' },
  }
}

interface State {
  isLoading: boolean
  document?: ProductionTests
  /** As the document came. */
  isValid: boolean
  /** Why there is none. */
  problem?: string
}

/** How a copper device was made and tested: fetched from the cloud, completed here, and sent back. */
export class CopperDocument {
  readonly state = new LiveValue<State>({ isLoading: false, isValid: false })
  /** Learned from the first good cable, and good for all that follow. */
  readonly lengthConstants = new LiveValue<LengthConstants | undefined>(undefined)
  private measured: Partial<Record<MeasuredSection, SectionContent>> = {}

  constructor(private readonly device: DeviceUnderTest) {}

  async fetchCopperTestDetails(): Promise<void> {
    if (this.state.read().isLoading) return
    this.state.change({ isLoading: true, problem: undefined })
    const { SerialNumber: serialNumber, MacAddress: macId } = this.device
    let problem = serialNumber ? strings.Toast.COPPERTESTDETAILSFAILED : describeMissingSerial()
    try {
      if (!serialNumber || !macId) throw new Error('The device has not told who it is')
      const answer = await sendToCloudFunction('/getProductionTestJson', { serialNumber, macId })
      if (answer.status === 404) {
        problem = strings.PreProdTestScreen.COPPERTESTDETAILSNOTAVAILABLE + serialNumber
      }
      const body = fieldsOf(await answer.json())
      if (!answer.ok || body.success === false) {
        if (answer.status !== 404 && typeof body.message === 'string') problem = body.message
        throw new Error(`Refused: ${answer.status}`)
      }
      this.take(fieldsOf(body.jsonContent ?? body))
    } catch (error) {
      logError(`No production tests of ${serialNumber} | ${toJson(error)}`)
      // One that was fetched before is still good.
      if (!this.state.read().document) this.state.change({ problem })
    }
    this.state.change({ isLoading: false })
  }

  private take(document: ProductionTests): void {
    const isValid = validateCopperTestDetails(document)
    const isMeasured = Object.keys(this.measured).length > 0
    const completed = isMeasured ? withOverallStatus({ ...document, ...this.measured }) : document
    this.state.change({ document: completed, isValid })
  }

  /** Keeps what the station has measured, also for a document that comes only later. */
  write(section: MeasuredSection, content: SectionContent): void {
    this.measured = { ...this.measured, [section]: content }
    const { document } = this.state.read()
    if (!document) return
    this.state.change({ document: withOverallStatus({ ...document, [section]: content }) })
  }

  /** Rejects unless the cloud has taken it. */
  async upload(cancelled: AbortSignal): Promise<void> {
    const { SerialNumber: serialNumber, MacAddress: macId } = this.device
    const { document } = this.state.read()
    if (!serialNumber || !macId || !document) throw new Error('The device has not told who it is')
    const { auto_test: short, auto_test_200: long } = document
    const learned = this.lengthConstants.read() ?? {}
    const length_constants = short?.length_constants ?? long?.length_constants ?? learned
    const jsonContent = {
      ...document,
      auto_test: { ...short, length_constants: short?.length_constants ?? length_constants },
      auto_test_200: { ...long, length_constants: long?.length_constants ?? length_constants },
      length_constants,
    }
    const record = { serialNumber, macId, jsonContent }
    const answer = await sendToCloudFunction('/addProductionTestJson', record, cancelled)
    const { success } = fieldsOf(await answer.json())
    if (!answer.ok || success === false) throw new Error(`Refused: ${answer.status}`)
  }
}
