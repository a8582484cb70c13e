import { isMPOWiremap } from '../../core/records'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { formatTimeStamp } from '../../i18n/texts'
import { validateMPOWires } from '../../mpo/fiberRows'
import { convertMPOWiremapData, type MPOWireRow } from '../../mpo/mpoRows'
import styles from './SetReferenceFibers.module.css'
import { useMpoReference, useMpoReferenceTime } from './setReferenceMpo'

const FIBERS = 16
const straight: MPOWireRow[] = Array.from({ length: FIBERS }, (_, index) => ({
  main_fiber: index + 1,
  remote_fiber: index + 1,
}))

const levels = (values: MPOWireRow['mainLoss']): string =>
  values?.map(({ value }) => value).join(' / ') ?? ''

/** The fibers of an MPO cable, with the levels of the reference once there is one. */
export function SetReferenceFibers() {
  const reference = useMpoReference()
  const live = useAppSelector(state => state.fiberDeviceWireMap.wiremapStatus)
  const referenceTime = useMpoReferenceTime()
  const hasReference = reference.length > 0
  const shown = hasReference ? reference : isMPOWiremap(live) ? live : []
  const rows = shown.length > 0 ? convertMPOWiremapData(shown) : straight
  const dark = new Map(validateMPOWires(rows).map(({ fiber, color }) => [fiber, color]))
  const time = formatTimeStamp(referenceTime)
  const { NEAR, FAR, TRC_NEXT_STEP } = strings.SetReference
  return (
    <section className={styles.fibers}>
      <div className={styles.list}>
        <table className={styles.table} data-testid="MpoFibers">
          {hasReference && (
            <thead>
              <tr>
                <th aria-label={strings.SummaryAutoTestScreen.INSPECTION_FIBER} />
                <th scope="col">{NEAR}</th>
                <th scope="col">{FAR}</th>
              </tr>
            </thead>
          )}
          <tbody>
            {rows.map(({ main_fiber, remote_fiber, mainLoss, remoteLoss }, index) => (
              <tr key={index} style={{ color: dark.get(main_fiber ?? 0) }}>
                <th scope="row">{`${main_fiber ?? index + 1} → ${remote_fiber || '✕'}`}</th>
                {hasReference && (
                  <>
                    <td>{levels(mainLoss)}</td>
                    <td>{levels(remoteLoss)}</td>
                  </>
                )}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      {time && (
        <div className={styles.last} data-testid="LastSetReference">
          <p>{`${strings.home_Autotest.LASTDONETODAY} ${time}`}</p>
          <p>{TRC_NEXT_STEP}</p>
        </div>
      )}
    </section>
  )
}
