import { CurrentProfile } from '../../core/currentProfile'
import { getStreamLength } from '../../drivers/mpoStream'

/** The positions of the adapter into which the job's MPO cables are plugged, from 1 on. */
export const channelList = (): number[] =>
  Array.from({ length: getStreamLength(CurrentProfile) }, (_, index) => index + 1)
