import { type CSSProperties, useMemo } from 'react'
import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { preparePairCombinations } from '../drivers/copperPairs'
import { RenderSvgNative } from './RenderSvgNative'
import { computeWireMapModel, type WiremapInput } from './wiremapModel'

const open = [8, 8, 8, 8, 8, 8, 8, 8]
const straight = [0, 1, 2, 3, 4, 5, 6, 7]
/** The picture is stretched to its place, so that any width does. */
const DRAWING_WIDTH = 392

type EthernetMapProps = Partial<WiremapInput> & { containerStyle?: CSSProperties }

const wiresOfJob = (): number[] =>
  preparePairCombinations(String(CurrentProfile.Cable?.PairCombinations ?? ''))

/** The wiremap of a copper cable. It fills its parent. */
export function EthernetMapConverted({
  containerStyle,
  // Stored results may lack any of these.
  main = open,
  remote = straight,
  short = [],
  type = 'A',
  remoteId = '-',
  expectedMain,
  showConfiguredPairsOnly = true,
  targetWidth = DRAWING_WIDTH,
  ...rest
}: EthernetMapProps) {
  const ofJob = useCurrent(wiresOfJob)
  const wires = { main, remote, short, expectedMain: expectedMain ?? ofJob }
  const input: WiremapInput = {
    ...rest,
    ...wires,
    showConfiguredPairsOnly,
    type,
    remoteId,
    targetWidth,
  }
  // Hosts pass fresh lists with the same values at each redraw.
  const key = JSON.stringify(input)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the values
  const model = useMemo(() => computeWireMapModel(input), [key])
  return (
    <div style={{ width: '100%', height: '100%', ...containerStyle }}>
      <RenderSvgNative model={model} />
    </div>
  )
}
