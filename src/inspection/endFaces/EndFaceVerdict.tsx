import { strings } from '../../i18n/strings'
import type { InspectionRecord } from '../../storage/inspectionSets'
import { C, T } from '../../ui/theme'
import { DashSwatch, StatusBadge } from '../widgets/icons'
import styles from './EndFaceVerdict.module.css'
import { borderColor } from './records'

const colors = { PASS: C.pass, FAIL: C.fail, INFO: C.info }

interface EndFaceVerdictProps {
  record: InspectionRecord
  status: 'PASS' | 'FAIL' | 'INFO'
  /** How it is said. */
  word: string
  /** Whether the picture shows all that touches the other connector. */
  hasContactZone: boolean
}

/** What became of an end face and its zones, with the colours of their borders in the picture. */
export function EndFaceVerdict({ record, status, word, hasContactZone }: EndFaceVerdictProps) {
  const texts = strings.SummaryAutoTestScreen
  const { zoneA, zoneB } = record.verdict ?? {}
  const judged = (verdict: string | undefined) => (verdict === 'PASS' ? 'PASS' : 'FAIL')
  const zones = [
    { name: texts.INSPECTION_ZONE_A, verdict: judged(zoneA), role: 'zoneA' },
    { name: texts.INSPECTION_ZONE_B, verdict: judged(zoneB), role: 'zoneB' },
    // What lies there has no limit.
    ...(hasContactZone
      ? [{ name: texts.INSPECTION_ZONE_D, verdict: 'INFO', role: 'contact' } as const]
      : []),
  ] as const
  return (
    <div className={styles.row}>
      <strong
        className={styles.verdict}
        style={{ ...T.verdict, color: colors[status] }}
        data-testid="InspectionVerdict"
      >
        <StatusBadge status={status} size={32} />
        {word}
      </strong>
      {status !== 'INFO' && (
        <ul className={styles.zones} data-testid="InspectionZones">
          {zones.map(({ name, verdict, role }) => (
            <li key={name} style={T.bodyBold}>
              <StatusBadge status={verdict} />
              {name}
              <DashSwatch color={borderColor(record, role)} />
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
