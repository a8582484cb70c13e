import { useMemo, useState } from 'react'
import { CurrentSettingsInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { isMPOWiremap } from '../../core/records'
import { initialWiremapDisplaySettings } from '../../core/state/mpoWiremapDisplay'
import { useAppSelector } from '../../core/store'
import { formatTimeStamp } from '../../core/times'
import { getStreamLength } from '../../drivers/mpoStream'
import { strings } from '../../i18n/strings'
import { leaveOutOpen, validateMPOWires } from '../../mpo/fiberRows'
import { convertMPOWiremapData, type MPOWireRow } from '../../mpo/mpoRows'
import { MPOWiremapView, WiremapSize } from '../../mpo/wiremap/MPOWiremapView'
import { getWireDetailConfigFromDisplaySettings } from '../../mpo/wiremap/wireValues'
import styles from './SetReferenceFibers.module.css'
import { useMpoReference, useMpoReferenceTime } from './setReferenceMpo'

const drawStraight = (positions: number): MPOWireRow[] =>
  Array.from({ length: positions }, (_, index) => ({
    main_fiber: index + 1,
    remote_fiber: index + 1,
  }))
const lines = { wireLineColor: '#000000' }
/** The cords are as long as they are. */
const levels = getWireDetailConfigFromDisplaySettings({
  ...initialWiremapDisplaySettings,
  showLength: false,
})

/** The fibers of an MPO cable, with the levels of the reference once there is one. */
export function SetReferenceFibers() {
  const reference = useMpoReference()
  const live = useAppSelector(state => state.fiberDeviceWireMap.wiremapStatus)
  const time = formatTimeStamp(useMpoReferenceTime())
  const job = useCurrent(() => CurrentProfile)
  const unit = useCurrent(() => CurrentSettingsInfo.unitValue)
  const [size, setSize] = useState<WiremapSize>(WiremapSize.Medium)

  const hasReference = reference.length > 0
  const shown = hasReference || !isMPOWiremap(live) ? reference : live
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rows hold lengths in the user's unit
  const rows = useMemo(
    () =>
      shown.length > 0
        ? leaveOutOpen(convertMPOWiremapData(shown), job)
        : drawStraight(getStreamLength(job)),
    [shown, unit, job],
  )
  const colors = useMemo(
    () => Object.fromEntries(validateMPOWires(rows).map(({ fiber, color }) => [fiber, color])),
    [rows],
  )
  return (
    <section className={styles.fibers}>
      <div className={styles.cable}>
        <MPOWiremapView
          fiberCount={shown.length || rows.length}
          wireDetails={rows}
          wireDetailConfig={levels}
          wireColorOverrides={colors}
          showWireDetails={hasReference}
          wavelengthUnit="dBm"
          styleConfig={lines}
          size={size}
          onSizeChange={setSize}
        />
      </div>
      {time && (
        <div className={styles.last} data-testid="LastSetReference">
          <p>{`${strings.home_Autotest.LASTDONETODAY} ${time}`}</p>
          <p>{strings.SetReference.TRC_NEXT_STEP}</p>
        </div>
      )}
    </section>
  )
}
