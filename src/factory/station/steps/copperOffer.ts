import { type CopperTest, isTaken } from '../copperRanges'
import type { Station, StepName } from '../station'

/** Which step runs a test of the maker's list. */
export const copperTests = {
  calibrationTest: 'copperCalibration',
  autoTest25m: 'shortCopperCable',
  autoTest200m: 'longCopperCable',
} as const satisfies Record<CopperTest, StepName>

/** Whether the maker has devices of this type take the test. */
export function isCopperTestTaken(test: CopperTest, { configuration }: Station): boolean {
  const { copper } = configuration.state.read()
  return copper !== undefined && isTaken(test, copper)
}

/** Whether each test that the device takes has been passed. */
export const hasPassedCopperTests = (station: Station): boolean =>
  Object.entries(copperTests).every(
    ([test, step]) =>
      !isCopperTestTaken(test as CopperTest, station) ||
      station.state.read().verdicts[step]?.isPassed === true,
  )

/** Whether the device takes the test, and all is there that it needs. */
export function isCopperTestOffered(test: CopperTest, station: Station): boolean {
  const { isLoading, document } = station.document.state.read()
  const isReady =
    !isLoading && document !== undefined && !station.configuration.state.read().isLoading
  return isReady && isCopperTestTaken(test, station)
}
