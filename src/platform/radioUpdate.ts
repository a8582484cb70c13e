/** The update has not begun: the peripheral's radio is as it was. */
export class RadioUpdateNotStarted extends Error {
  override name = 'RadioUpdateNotStarted'
}

export interface RadioUpdate {
  /**
   * Gives the radio of a peripheral new firmware, a zip package. Its link ends meanwhile, and it
   * restarts by itself. Resolves when the firmware is in its place.
   */
  install(
    address: string,
    firmware: Uint8Array,
    onPercent: (percent: number) => void,
  ): Promise<void>
}
