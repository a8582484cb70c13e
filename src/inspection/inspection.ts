import { buildSettings } from '../core/buildSettings'
import { platform } from '../platform/platform'
import { prepareAnalysis } from './analysis/analyzeFrame'
import { DemoProbe, demoMemory } from './demoProbe'
import { EndFaceCapture } from './endFaceCapture'
import { LiveVideo } from './liveVideo'
import { ProbeLink } from './probeLink'
import { ProbeNetworks, phoneMemory } from './probeNetworks'
import type { AnalysisOptions } from './session'

/** In its own network. */
const PROBE_ADDRESS = '192.168.1.1'

/** Everything that goes on while the end faces of a label are looked at. */
export class Inspection {
  readonly video: LiveVideo
  readonly link: ProbeLink
  readonly capture: EndFaceCapture

  constructor(
    options: AnalysisOptions,
    readonly isDemo: boolean,
  ) {
    const probe = isDemo ? new DemoProbe() : platform.probe
    const networks = new ProbeNetworks(probe.wifi, isDemo ? demoMemory : phoneMemory)
    this.video = new LiveVideo(probe, `http://${PROBE_ADDRESS}${buildSettings.probeVideoPath}`)
    this.link = new ProbeLink(networks, this.video)
    this.capture = new EndFaceCapture(this.video, this.link, options)
  }

  /** Until the answer is called. */
  open(): () => void {
    prepareAnalysis()
    return this.link.open()
  }
}
