import { type CSSProperties, useMemo } from 'react'
import { preparePairCombinations } from '../core/copperWiremap'
import { CurrentProfile } from '../core/currentProfile'
import { RenderSvgNative } from './RenderSvgNative'
import { computeWireMapModel, type WiremapInput } from './wiremapModel'

const open = [8, 8, 8, 8, 8, 8, 8, 8]
const straight = [0, 1, 2, 3, 4, 5, 6, 7]
/** The picture is stretched to its place, so that any width does. */
const DRAWING_WIDTH = 392

export type EthernetMapProps = Partial<WiremapInput> & { containerStyle?: CSSProperties }

/** The wiremap of a copper cable. It fills its parent. */
export function EthernetMapConverted({ containerStyle, ...input }: EthernetMapProps) {
  const cable = CurrentProfile.Cable?.PairCombinations
  // Hosts pass fresh lists with the same values at each redraw.
  const key = JSON.stringify([input, cable])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the values
  const model = useMemo(
    () =>
      computeWireMapModel({
        main: open,
        remote: straight,
        short: [],
        type: 'A',
        remoteId: '-',
        expectedMain: preparePairCombinations(String(cable ?? '')),
        showConfiguredPairsOnly: true,
        targetWidth: DRAWING_WIDTH,
        ...input,
      }),
    [key],
  )
  return (
    <div style={{ width: '100%', height: '100%', ...containerStyle }}>
      <RenderSvgNative model={model} />
    </div>
  )
}
