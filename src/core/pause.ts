export const pause = (milliseconds: number): Promise<void> =>
  new Promise(resolve => setTimeout(resolve, milliseconds))

/** Lets the screen follow during long work, at less than a pause costs where the browser can. */
export const breathe = (): Promise<void> =>
  typeof scheduler !== 'undefined' && 'yield' in scheduler ? scheduler.yield() : pause(0)
