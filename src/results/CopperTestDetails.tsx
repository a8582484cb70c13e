import type { CopperTestResult } from '../core/records'
import { strings } from '../i18n/strings'
import { ValueTable, verdictOf } from '../ui/ValueTable'
import styles from './CopperTestDetails.module.css'
import { readCopperLimits, readPairs } from './copperValues'

/** Length and resistance of each pair against their limits. */
export function CopperTestDetails({ result }: { result: CopperTestResult }) {
  const { RESULT, LIMIT, PASS, FAIL } = strings.SummaryAutoTestScreen
  const { LENGTH, RESISTANCE } = strings.ProfileDetailsScreen
  const limits = readCopperLimits(result.ProjectProfileDetail.Limit)
  const pairs = readPairs(result)
  const tables = [
    { name: LENGTH, value: 'length' },
    { name: RESISTANCE, value: 'resistance' },
  ] as const
  return (
    <section className={styles.details} data-testid="CopperTestDetails">
      {tables.map(({ name, value }) => (
        <ValueTable
          key={value}
          title={`${name} (${limits[value].unit})`}
          columns={[RESULT, LIMIT, `${PASS}/${FAIL}`]}
          rows={pairs.map(({ name: title, [value]: measured }) => ({
            title,
            cells: [
              measured,
              limits[value],
              measured.status ? verdictOf(measured.status) : { text: '-' },
            ],
          }))}
        />
      ))}
    </section>
  )
}
