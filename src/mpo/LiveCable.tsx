/*
 * Shows the reported fibers as a summary above a drawing, which is either a plain map or a map
 * with measured values. The rows come from one hook and feed both; they are sorted just for the
 * view with values, while the plain map keeps the order of the report. Whether values are wanted,
 * the sorting and the size are local state. Controls that concern values first ask for a set
 * reference and otherwise call onReferenceMissing, leaving the state as it was.
 */
import { useMemo, useState } from 'react'
import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { useAppSelector } from '../core/store'
import { getStreamLength } from '../drivers/mpoStream'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import { SortOrder } from '../ui/SortOrder'
import { type SortKey, sortFibers, sortOptions } from './fiberRows'
import styles from './LiveCable.module.css'
import { LiveSummary } from './LiveSummary'
import { useLiveFibers } from './useLiveFibers'
import { MPOWiremapView, WiremapSize } from './wiremap/MPOWiremapView'
import { getWireDetailConfigFromDisplaySettings } from './wiremap/wireValues'

/**
 * Made once outside the component, so that the view gets the same object on each render.
 */
const lines = { wireLineColor: '#000000' }

interface LiveCableProps {
  isReferenceDone: boolean
  /** Without a set reference nothing can be said of a fiber but where it leads. */
  onReferenceMissing: () => void
}

/** The cable at the connected MPO tester: its summary, and each fiber in the order of the user's choice. */
export function LiveCable({ isReferenceDone, onReferenceMissing }: LiveCableProps) {
  const { rows, colors, isPlaceholder } = useLiveFibers()
  const settings = useAppSelector(state => state.wiremapDisplaySettings)
  const positions = useCurrent(() => getStreamLength(CurrentProfile))
  const navigation = useNavigation()
  const [size, setSize] = useState<WiremapSize>(WiremapSize.Medium)
  // Holds the user's wish alone. It outlasts a time without rows, so the values come back by
  // themselves with the next fibers.
  const [areValuesAsked, askForValues] = useState(false)
  const [{ key, isAscending }, sort] = useState<{ key: SortKey; isAscending: boolean }>({
    key: 'fiber_main',
    isAscending: true,
  })
  const options = sortOptions(settings)
  // The display settings may hide the value that was chosen for sorting. The first option, the
  // main fiber, is always offered, so the fallback exists. The state keeps the old key, which
  // applies again when its value is shown again, unless the user has sorted anew meanwhile.
  const sortKey = (options.find(({ value }) => value === key) ?? options[0]!).value
  // All three are needed: the wish, a reference that gives the values a meaning, and at least one
  // row to show.
  const hasValues = areValuesAsked && isReferenceDone && rows.length > 0
  const sorted = useMemo(
    () => (hasValues ? sortFibers(rows, sortKey, isAscending) : rows),
    [hasValues, rows, sortKey, isAscending],
  )
  const config = useMemo(() => getWireDetailConfigFromDisplaySettings(settings), [settings])

  /** For what changes only the values. */
  const withValues = (change: () => void) => () => {
    // The guard comes before both state changes, so a refused press leaves no trace that would
    // take effect once the reference is set.
    if (!isReferenceDone) return onReferenceMissing()
    // An order or a filter would not be seen on the plain map, so using one also turns the values
    // on.
    askForValues(true)
    change()
  }
  // The number of fibers is taken from the unsorted rows, whose last one has the highest number
  // when the tester reports in order: 12 positions and a last fiber 24 draw 24. In the sorted list
  // any fiber could be last. The details button turns on what is shown, not on the wish, so a
  // press while no values are visible always asks for them.
  return (
    <>
      <LiveSummary rows={rows} isMeasured={isReferenceDone && rows.length > 0} />
      <div className={styles.controls}>
        <button
          type="button"
          aria-label={strings.AdapterPolarityScreen.VIEW_MPO_LIVE_TEST_DATA}
          className={styles.filter}
          onClick={withValues(() => navigation.navigate('WiremapConfigurationScreen'))}
          data-testid="btnWiremapFilter"
        >
          <Picture source={IMAGE_CONSTANT.Filter} size={22} />
        </button>
        <SortOrder
          label={strings.home_Autotest.MPO_DISPLAY_OPTIONS_TITLE}
          choices={options}
          value={sortKey}
          onSelect={chosen => withValues(() => sort({ key: chosen, isAscending }))()}
          isTurned={!isAscending}
          onTurn={withValues(() => sort({ key: sortKey, isAscending: !isAscending }))}
          testID="FiberOrder"
        />
      </div>
      <section className={styles.card}>
        <MPOWiremapView
          // The tester may still go round the fibers of another job.
          fiberCount={Math.max(positions, rows.at(-1)?.main_fiber ?? 0)}
          wireDetails={sorted}
          wireDetailConfig={config}
          wireColorOverrides={colors}
          wiremapValid={!isPlaceholder}
          styleConfig={lines}
          size={size}
          onSizeChange={setSize}
          scrollEnabled={false}
          showWireDetails={hasValues}
          onPressShowMoreDetails={() =>
            isReferenceDone ? askForValues(!hasValues) : onReferenceMissing()
          }
        />
      </section>
    </>
  )
}
