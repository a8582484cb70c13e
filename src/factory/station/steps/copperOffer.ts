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

/** Whether the device came with all tests passed, and has passed each that it takes here. */
export function hasPassedAll(station: Station): boolean {
  const { copper, isLoading } = station.configuration.state.read()
  const record = station.document.state.read()
  const { verdicts } = station.state.read()
  const isKnown = copper !== undefined && !isLoading && !record.isLoading && record.isValid
  return (
    isKnown &&
    Object.entries(copperTests).every(
      ([test, step]) =>
        !isCopperTestTaken(test as CopperTest, station) || verdicts[step]?.isPassed === true,
    )
  )
}

/** Whether the device takes the test, and all is there that it needs. */
export function isCopperTestOffered(test: CopperTest, station: Station): boolean {
  const { isLoading, document } = station.document.state.read()
  const isReady =
    !isLoading && document !== undefined && !station.configuration.state.read().isLoading
  return isReady && isCopperTestTaken(test, station)
}
