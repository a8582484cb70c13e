/*
 * Runs the test of an end face as a small state machine beside the video. test() leads to judge(),
 * which takes the current picture, has it analysed, and answers with the event that decides the
 * next state. A result pauses the video until retake(). Trouble with the picture is explained
 * through the link to the probe, a failed analysis by a toast.
 */
import { type Flow, FlowRunner, type Task } from '../core/flow'
import { LiveValue } from '../core/liveValue'
import { logError } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { toBase64 } from '../platform/base64'
import { analyzeFrame } from './analysis/analyzeFrame'
import { isPlaying, type LiveVideo } from './liveVideo'
import type { ProbeLink } from './probeLink'
import type { AnalysedEndFace, AnalysisOptions } from './session'

export type CaptureState = 'LIVE' | 'ANALYSING' | 'RESULT'
type CaptureEvent = 'test' | 'unseen' | 'analysed' | 'retake'

/**
 * Only LIVE takes 'test', so a second press during an analysis does not start another. 'unseen'
 * has no effect of its own, because judge() has had the reason explained before it sends it.
 */
export const captureFlow: Flow<
  CaptureState,
  CaptureEvent,
  'analyse' | 'pause' | 'resume' | 'complain'
> = {
  LIVE: { test: { to: 'ANALYSING', effects: ['analyse'] } },
  ANALYSING: {
    analysed: { to: 'RESULT', effects: ['pause'] },
    unseen: { to: 'LIVE' },
    failure: { to: 'LIVE', effects: ['complain'] },
  },
  RESULT: { retake: { to: 'LIVE', effects: ['resume'] } },
}

/** Takes pictures out of the video, and has them judged. */
export class EndFaceCapture {
  readonly state = new LiveValue<{ run: CaptureState; endFace?: AnalysedEndFace }>({ run: 'LIVE' })
  private wasPlaying = false

  constructor(
    private readonly video: LiveVideo,
    private readonly link: ProbeLink,
    private readonly options: AnalysisOptions,
  ) {}

  private readonly flow = new FlowRunner(captureFlow, {
    state: this.state,
    isBusy: run => run === 'ANALYSING',
    effects: {
      analyse: task => this.judge(task),
      pause: () => {
        // Has to be read before pause() changes the state it looks at. A video that the user had
        // paused himself thus stays paused after retake().
        this.wasPlaying = isPlaying(this.video.state.read())
        this.video.pause()
      },
      resume: () => {
        if (this.wasPlaying) this.video.play()
      },
      complain: () =>
        ToastService.show(strings.Toast.FIBERINSPECTIONSTARTFAILED, 'error', ToastTime.LONG),
    },
  })

  test(): void {
    this.flow.send('test')
  }

  retake(): void {
    this.flow.send('retake')
  }

  togglePlaying(): void {
    const state = this.video.state.read()
    if (isPlaying(state)) {
      this.video.pause()
      return
    }
    // The phone may have come into the probe's network only now.
    if (!state.connected) this.video.start()
    this.video.play()
  }

  /** The picture on show, a JPEG file in Base64. */
  takePicture(): string | undefined {
    const { picture } = this.video.state.read()
    if (picture) return toBase64(picture)
    this.link.explainMissing()
    return undefined
  }

  private async judge(task: Task<CaptureEvent | 'failure'>): Promise<void> {
    const frameBase64 = this.takePicture()
    if (!frameBase64) return task.send('unseen')
    // A picture that lags may no longer show what is in front of the probe, so it is not judged.
    if (this.video.isBehind) {
      this.link.explain('INSPECTION_SLOW')
      return task.send('unseen')
    }
    // The link says null for an unknown network, while the options and the end face leave it
    // undefined.
    const probeSsid = this.link.state.read().currentSsid ?? undefined
    const answer = await analyzeFrame(frameBase64, { ...this.options, probeSsid })
    const { record, advisory, error } = answer
    if (!record) {
      logError(`An end face cannot be analysed | ${error}`)
      return task.send('failure')
    }
    // Stored before the event is sent, so that whoever sees RESULT also finds the end face that
    // belongs to it.
    this.state.change({ endFace: { frameBase64, record, advisory, probeSsid } })
    task.send('analysed')
  }
}
