/** What simulated testers have switched on, and how they measure. Screens change it in place. */
export const Mode = {
  /** Nothing reads this. */
  IsDev: false,
  /** The next reading of the demo fiber tester is a set reference. */
  IsSetRef: false,
  /** Demo readings are multimode, otherwise single-mode. */
  IsMM: true,
  IsDemoLSON: false,
  IsDemoSimplexLSON: false,
  IsDemoPMON: false,
  IsDemoSimplexPMON: false,
}

/** No instrument of a simulated tester is on. */
export function forgetDemoInstruments(): void {
  const areOff = { IsDemoLSON: false, IsDemoSimplexLSON: false }
  Object.assign(Mode, areOff, { IsDemoPMON: false, IsDemoSimplexPMON: false })
}
