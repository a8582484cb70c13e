// Three roundings exist in the app and are never interchanged: the two below, and that of displayed
// texts in i18n/decimals.ts.

/** To hundredths, halves up: -0.125 gives -0.12. Losses and limits are graded with it. */
export const roundHalfUp = (value: number): number => Math.round(value * 100) / 100

/**
 * On the exact binary value, halves away from zero: -0.125 gives -0.13, 1.005 gives 1. Stored results
 * are rounded with it.
 */
export const roundExact = (value: number, decimals = 2): number => Number(value.toFixed(decimals))
