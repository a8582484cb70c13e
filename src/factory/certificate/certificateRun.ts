/*
 * Takes one certificate from the press of a button to a finished PDF file. The flow decides which
 * step comes next; the effects carry it out and answer with events. `gather` fills `draft` and
 * tries the reference from the cloud, and if that gives no light, the user confirms the cord and
 * `measure` gets one from the tester. Both pass their reference through `readLight`, which fills
 * `light`. `write` needs `draft` and `light` together, so it can only follow one of the two.
 */
import { CurrentDeviceInfo } from '../../core/current'
import { FlowRunner, type Task } from '../../core/flow'
import { LiveValue } from '../../core/liveValue'
import { logError, logInfo, toJson } from '../../core/log'
import { store } from '../../core/store'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { connectedTester } from '../../measurement/setReference'
import { platform } from '../../platform/platform'
import { PdfConverter } from '../../reports/pdf/writePdf'
import { handOverDocument } from '../handOverDocument'
import { type Certificate, toCertificateDocument } from './CertificatePages'
import { identifyTester } from './certificate'
import { type CertificateEvent, type CertificateState, certificateFlow } from './certificateFlow'
import { fetchDeviceSetRefData, refreshCertificateReportConfig } from './cloudDocuments'
import { calculateLightSourceMeasurements } from './lightSource'
import { measureLoop } from './loopReference'

type CertificateTask = Task<CertificateEvent | 'failure'>

/** How long the tester may take for its reference. */
const LIMIT_MS = 45_000

/** What is known before the light source is; `testerId` tells whose certificate it will be. */
type Draft = Omit<Certificate, 'light'> & { testerId: string }

/** Makes one certificate at a time. It goes on when its screen is left. */
export class CertificateRun {
  /** `path`: the finished certificate. */
  readonly state = new LiveValue<{ run: CertificateState; path?: string }>({ run: 'idle' })
  /**
   * Set at the end of the lookups in `gather`. The later steps read it without a check and rely on
   * the flow for that order.
   */
  private draft: Draft | undefined
  private light: Certificate['light'] | null = null

  private readonly flow = new FlowRunner(certificateFlow, {
    state: this.state,
    isBusy: run => run === 'measuring',
    effects: {
      checkNetwork: async task =>
        task.send((await platform.network.isOnline()) ? 'online' : 'offline'),
      gather: task => this.gather(task),
      measure: task => this.measure(task),
      write: task => this.write(task),
      tellFailure: () => {
        const text = strings.CalibrationScreen.ERROR_GENERATING_PDF_REPORT
        ToastService.show(text, 'error', ToastTime.LONG)
      },
    },
  })

  press(): void {
    this.flow.send('press')
  }

  /** The cord is in its place. */
  confirm(): void {
    this.flow.send('confirm')
  }

  dismiss(): void {
    this.flow.send('dismiss')
  }

  /**
   * Needs the path that `write` leaves in the state, so it may be called only once a certificate
   * is finished.
   */
  handOver(way: 'openFile' | 'shareFile'): Promise<void> {
    return handOverDocument(way, this.state.read().path!)
  }

  private async gather(task: CertificateTask): Promise<void> {
    // The tester, its id and its identity are taken before the first await, so they describe the
    // one connected at the press, even if another is connected during the lookups.
    const tester = CurrentDeviceInfo
    const testerId = connectedTester()
    const identity = identifyTester(tester)
    const config = await refreshCertificateReportConfig()
    this.draft = { tester, testerId, identity, config }
    // An unreachable cloud does not end the run. It counts as having no reference, which leads to
    // the question for the cord.
    const reference = await fetchDeviceSetRefData(identity.serialNumber).catch(error => {
      logInfo(`The tester's reference is not read from the cloud | ${error}`)
      return null
    })
    task.send(this.readLight(reference) ? 'known' : 'unknown')
  }

  private readLight(reference: object | null): boolean {
    const { tester, identity } = this.draft!
    this.light = calculateLightSourceMeasurements(reference, tester, identity.kind)
    return this.light !== null
  }

  private measure(task: CertificateTask): void {
    const fail = (reason: unknown) => {
      logError(`The light source is not measured | ${toJson(reason)}`)
      task.send('failure')
    }
    // Another one may have been connected meanwhile.
    const isLost = () =>
      !CurrentDeviceInfo.IsConnected || connectedTester() !== this.draft!.testerId
    // Thrown before the timer, the subscription and the measurement exist, so there is nothing to
    // take back.
    if (isLost()) throw new Error('Device is not connected')
    const limit = setTimeout(fail, LIMIT_MS, 'Set Reference did not return data in time')
    // Timer, subscription and measurement are each tied to the end of the task. Whichever of them
    // ends it, the others stop and cannot report later.
    task.onEnd(() => clearTimeout(limit))
    task.onEnd(store.subscribe(() => isLost() && fail('The tester has gone')))
    task.onEnd(
      measureLoop(data => {
        if (this.readLight(data)) task.send('known')
        else fail('Unable to calculate light source measurements from set reference data')
      }, fail),
    )
  }

  private async write(task: CertificateTask): Promise<void> {
    const { filePath: path } = await PdfConverter.convert({
      html: toCertificateDocument({ ...this.draft!, light: this.light! }),
      fileName: this.draft!.identity.fileName,
    })
    // The path goes in before the event, so that whoever sees `finished` also finds the file.
    this.state.change({ path })
    task.send('written')
  }
}

/** Whichever screen shows it. */
export const certificateRun = new CertificateRun()
