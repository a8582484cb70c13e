import { CurrentProfile } from '../../core/currentProfile'

const USUAL_CHANNELS = 16

/** The positions of the adapter that the job's MPO cables are plugged into. */
export const channelCount = (): number => CurrentProfile.adapterType || USUAL_CHANNELS

/** From 1 on. */
export const channelList = (): number[] =>
  Array.from({ length: channelCount() }, (_, index) => index + 1)
