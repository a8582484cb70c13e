import { strings } from '../i18n/strings'
import type { CaptureState } from './endFaceCapture'
import { isPlaying, type VideoState } from './liveVideo'
import type { LinkRun } from './probeLink'

export interface InspectionState {
  capture: CaptureState
  link: LinkRun
  currentSsid: string | null
  video: Omit<VideoState, 'picture'>
  isDemo: boolean
}

/** The way to the probe is known, so it needs time and not the user. */
export const isAwaited = ({ link, video, currentSsid }: InspectionState): boolean =>
  link === 'connecting' || (link === 'ready' && (video.hasCome || currentSsid !== null))

/** What is going on, in one line. */
export function describeStatus(state: InspectionState): string {
  const { capture, link, currentSsid, video, isDemo } = state
  const texts = strings.SummaryAutoTestScreen
  if (capture === 'ANALYSING') return texts.INSPECTION_ANALYSING
  if (link === 'disconnecting') return texts.INSPECTION_DISCONNECTING
  if (link === 'connecting') return texts.INSPECTION_CONNECTING
  if (isDemo && video.connected && currentSsid) return currentSsid
  if (isPlaying(video)) {
    return `${texts.INSPECTION_STATUS_LIVE} — ${video.fps} fps, ${video.kbps} KB/s`
  }
  if (video.connected) return texts.INSPECTION_STATUS_STOPPED
  return isAwaited(state) ? texts.INSPECTION_CONNECTING : texts.INSPECTION_STATUS_READY
}

/** By the user. */
export const isLeft = ({ link }: InspectionState): boolean =>
  link === 'disconnecting' || link === 'disconnected'

/** In demo mode there is nothing to try before a probe is chosen. */
export const isOutOfReach = (state: InspectionState): boolean =>
  isLeft(state) || (state.isDemo && !state.video.connected)
