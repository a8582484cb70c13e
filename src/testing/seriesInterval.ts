/** Seconds from the end of one test of a continuous series to the start of the next. */
export const INTERVAL = { usual: 60, least: 20 }
