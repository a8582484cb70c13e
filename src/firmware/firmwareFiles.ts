/** Processor firmware from which testers name themselves in dual-ended data. */
export const STM_Version = '4.0.14'

/** ATT packet size that the app asks a tester for. */
export const MaxMTUSize = 256
