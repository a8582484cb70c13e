/*
 * Shows by what an end face was judged: the standard and its limit, a table of the zones, and,
 * where there are any, the particles that were counted besides. The dialog decides whether there
 * is anything to show and hands each table its part of the details. Criteria are translated only
 * here, on their way to the screen, as the records hold them in English.
 */
import { strings } from '../../i18n/strings'
import type { InspectionRecord } from '../../storage/inspectionSets'
import { classNames } from '../../ui/classNames'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import { T } from '../../ui/theme'
import { StatusBadge } from '../widgets/icons'
import styles from './InspectionDetailsDialog.module.css'
import { groupByZone, translateCriteria, withWholeSizes } from './records'

/**
 * The details as they are when present; the dialog returns early when they are missing.
 */
type Details = NonNullable<InspectionRecord['details']>

/**
 * Each run of rows with the same zone gets its own table body, and its first row holds the cell of
 * the zone for all of them. Rows of A, A and B give two bodies, the first with a cell that spans 2
 * rows. A zone can come back later as a further group, so its name would not do as a key. Without
 * any rows only the head of the table is drawn. Missing criteria give an empty cell.
 */
const ZoneTable = ({ zoneTable }: Pick<Details, 'zoneTable'>) => {
  const texts = strings.SummaryAutoTestScreen
  return (
    <table className={styles.table} data-testid="ZoneTable">
      <thead>
        <tr>
          <th scope="col">{texts.INSPECTION_ZONE}</th>
          <th scope="col">{texts.INSPECTION_CRITERIA}</th>
          <th scope="col" className={styles.number}>
            {texts.INSPECTION_COUNTS}
          </th>
          <th scope="col">{texts.INSPECTION_RESULT}</th>
        </tr>
      </thead>
      {groupByZone(zoneTable).map(({ zone, rows }, group) => (
        <tbody key={group}>
          {rows.map(({ criteria, count, result }, index) => (
            <tr key={index} className={classNames(result === 'FAIL' && styles.fail)}>
              {index === 0 && (
                <th scope="rowgroup" rowSpan={rows.length}>
                  {zone}
                </th>
              )}
              <td>{withWholeSizes(translateCriteria(criteria))}</td>
              <td className={styles.number}>{count}</td>
              <td className={styles.sign}>
                <StatusBadge status={result} size={20} />
              </td>
            </tr>
          ))}
        </tbody>
      ))}
    </table>
  )
}

/**
 * Needs the list to be there: the dialog draws this table only when it has at least one entry.
 * Each row names its own zone, without the grouping of the table above.
 */
const ParticleTable = ({ additionalInfo }: Required<Pick<Details, 'additionalInfo'>>) => {
  const texts = strings.SummaryAutoTestScreen
  return (
    <>
      <h3 style={T.bodyBold}>{texts.INSPECTION_ADDITIONAL_INFO}</h3>
      <table className={styles.table} data-testid="ParticleTable">
        <thead>
          <tr>
            <th scope="col">{texts.INSPECTION_ZONE}</th>
            <th scope="col">{texts.INSPECTION_PARTICLES}</th>
            <th scope="col" className={styles.number}>
              {texts.INSPECTION_COUNTS}
            </th>
          </tr>
        </thead>
        <tbody>
          {additionalInfo.map(({ zone, particle, count }, index) => (
            <tr key={index}>
              <th scope="row">{zone}</th>
              <td>{particle}</td>
              <td className={styles.number}>{count}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </>
  )
}

interface InspectionDetailsDialogProps {
  /** Without them nothing is shown. */
  details: InspectionRecord['details']
  /** The verdict on the whole end face. */
  overall?: string
  /**
   * The caller keeps this state and has to clear it in onClose, as the dialog does not hide
   * itself.
   */
  visible: boolean
  /**
   * Called for the OK button as well as for a request to close, so both ways end alike.
   */
  onClose: () => void
}

/** By what an end face was judged, and how much of what was found on it. */
export function InspectionDetailsDialog({
  details,
  overall,
  visible,
  onClose,
}: InspectionDetailsDialogProps) {
  // Both are needed: the caller may still hold visible as true while the end face now shown has no
  // details.
  if (!details || !visible) return null
  const { standardLine, limitLine, zoneTable, additionalInfo } = details
  return (
    <PopupModalComponent
      labelName={strings.SummaryAutoTestScreen.INSPECTION_DETAILS_TITLE}
      descriptionView={
        <>
          <div className={styles.standard}>
            <StatusBadge status={overall} size={28} />
            <div style={T.body}>
              <p>{standardLine}</p>
              {limitLine && <p>{translateCriteria(limitLine)}</p>}
            </div>
          </div>
          <ZoneTable zoneTable={zoneTable} />
          {additionalInfo?.length ? <ParticleTable additionalInfo={additionalInfo} /> : null}
        </>
      }
      onpressOK={onClose}
      disableBackClose={false}
      onRequestClose={onClose}
    />
  )
}
