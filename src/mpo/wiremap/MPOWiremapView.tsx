import { type ReactNode, useMemo, useState, useTransition } from 'react'
import type { Polarities } from '../../core/constants'
import type { FiberPair } from '../../core/records'
import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import { Modal } from '../../ui/Modal'
import { useWidth } from '../../ui/useWidth'
import type { MPOWireRow } from '../mpoRows'
import styles from './MPOWiremapView.module.css'
import { WiremapHeader } from './WiremapHeader'
import { type WireColors, WiremapMap } from './WiremapMap'
import { WiremapValues } from './WiremapValues'
import { styleFor, WiremapSize, type WiremapStyle } from './wiremapStyle'
import type { WireDetailConfig } from './wireValues'
import { type End, tapPosition, type Wiring } from './wiringEdits'

export { WiremapSize } from './wiremapStyle'

interface MPOWiremapViewProps {
  fiberCount?: number
  /** Positions at each end, where the adapter has more of them than the cable has fibers. */
  adapterCount?: number
  /** Which wires the user can make while he edits. */
  polarityType?: Polarities
  /** Drawn where there are no rows. */
  customMapping?: readonly FiberPair[]
  /** In pixels; else that of its place. */
  width?: number
  editable?: boolean
  onCustomMappingChange?: (pairs: readonly FiberPair[]) => void
  /** Values of each fiber in place of the map. */
  showWireDetails?: boolean
  wireDetails?: readonly MPOWireRow[]
  wireDetailConfig?: Partial<WireDetailConfig>
  styleConfig?: Partial<WiremapStyle>
  wireColor?: string
  wireColorOverrides?: WireColors
  size?: WiremapSize
  onSizeChange?: (size: WiremapSize) => void
  /** Without it the drawing takes the height that it needs. */
  scrollEnabled?: boolean
  /** Changes between map and values; the host decides whether. */
  onPressShowMoreDetails?: () => void
  wavelengthUnit?: string
  /** False where the rows tell no more than which fibers there are. */
  wiremapValid?: boolean
  hideSizeControls?: boolean
}

const noRows: readonly MPOWireRow[] = []
const noPairs: readonly FiberPair[] = []
const noColors: WireColors = {}
const showAll: Partial<WireDetailConfig> = {}

const pairsOf = (rows: readonly MPOWireRow[]): FiberPair[] =>
  rows.flatMap(({ main_fiber: main, remote_fiber: remote }) =>
    main && remote ? [{ main, remote }] : [],
  )

/** The wiring as its host gives it, with the user's changes until the host gives another one. */
function useWiring(given: readonly FiberPair[]) {
  const [edited, setEdited] = useState<Wiring & { given: readonly FiberPair[] }>()
  const wiring: Wiring = useMemo(
    () => (edited?.given === given ? edited : { pairs: given }),
    [edited, given],
  )
  return { wiring, edit: (next: Wiring) => setEdited({ ...next, given }) }
}

/** The one drawing of an MPO cable: which fiber arrives where, or what was measured on each. */
export function MPOWiremapView({
  fiberCount = 0,
  adapterCount = fiberCount,
  polarityType,
  customMapping = noPairs,
  width: ownWidth,
  editable = false,
  onCustomMappingChange,
  showWireDetails = false,
  wireDetails = noRows,
  wireDetailConfig = showAll,
  styleConfig,
  wireColor,
  wireColorOverrides = noColors,
  size = WiremapSize.Medium,
  onSizeChange,
  scrollEnabled = true,
  onPressShowMoreDetails,
  wavelengthUnit = 'dB',
  wiremapValid = true,
  hideSizeControls = false,
}: MPOWiremapViewProps) {
  const [isFullscreen, setFullscreen] = useState(false)
  const [isViewUpdating, startUpdate] = useTransition()
  const { width, ref } = useWidth(innerWidth - 32)
  const style = useMemo(() => styleFor(size, styleConfig), [size, styleConfig])

  const rows = useMemo(
    () =>
      wiremapValid
        ? wireDetails
        : wireDetails.map(({ main_fiber }) => ({ main_fiber, remote_fiber: 0 })),
    [wireDetails, wiremapValid],
  )
  const pairs = useMemo(
    () => (rows.length > 0 ? pairsOf(rows) : customMapping),
    [rows, customMapping],
  )
  const { wiring, edit } = useWiring(pairs)
  const tap = (end: End, position: number) => {
    const next = tapPosition(wiring, end, position, polarityType, adapterCount)
    edit(next)
    if (next.pairs !== wiring.pairs) onCustomMappingChange?.(next.pairs)
  }

  const common = { colors: wireColorOverrides, wireColor, style }
  const draw = (drawnWidth: number): ReactNode =>
    showWireDetails ? (
      <WiremapValues {...common} width={drawnWidth} rows={rows} config={wireDetailConfig} />
    ) : (
      <WiremapMap
        {...common}
        width={drawnWidth}
        count={adapterCount}
        wiring={wiring}
        onTap={editable ? tap : undefined}
      />
    )
  const header = (
    <WiremapHeader
      size={size}
      onSizeChange={chosen => onSizeChange?.(chosen)}
      onToggleFullscreen={() => setFullscreen(!isFullscreen)}
      isFullscreen={isFullscreen}
      isDetailedMode={showWireDetails}
      onPressShowMoreDetails={
        onPressShowMoreDetails && (() => startUpdate(() => onPressShowMoreDetails()))
      }
      wavelengthUnit={wavelengthUnit}
      hideSizeControls={hideSizeControls}
      isViewUpdating={isViewUpdating}
    />
  )
  const frame = { background: style.backgroundColor }

  if (isFullscreen) {
    return (
      <Modal
        label={strings.AdapterPolarityScreen.WIREMAP}
        onRequestClose={() => setFullscreen(false)}
      >
        <section className={styles.full} style={frame}>
          {header}
          <div ref={ref} className={styles.scrolling}>
            {draw(width)}
          </div>
        </section>
      </Modal>
    )
  }
  return (
    <section className={styles.view} style={frame} data-testid="MPOWiremapView">
      {style.fullScreenEnabled && !hideSizeControls && header}
      <div ref={ref} className={classNames(scrollEnabled && styles.scrolling)}>
        {draw(ownWidth ?? width)}
      </div>
    </section>
  )
}
