/*
 * Shows two tables, one of lengths and one of resistances, with a row for each named pair, its
 * limit and its verdict. The results may cover all four pairs or just those of the job, so the
 * component first works out where each row's result lies. Both tables share that list of places,
 * and a row without a place shows dashes instead of a value and a verdict, though its limit stays.
 */
import { Status, UnitOptions } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { convertLengthToFeet } from '../core/numbers'
import type { DecimalValue } from '../core/records'
import { localizeDecimalString } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import styles from './CopperTestDetails.module.css'
import { getCopperWiremapPairValidity } from './wiremapVerdict'

const allPairs = [0, 1, 2, 3]

export interface CopperTestDetailsProps {
  /** In the unit that is shown; "-" for none. */
  lengthLimit: DecimalValue
  resistanceLimit: DecimalValue
  /** The names of the rows. */
  pairs: readonly string[]
  /** Metres. */
  lengthResults: readonly number[]
  /**
   * Runs parallel to lengthResults, as resistanceResultStatus does to resistanceResults: one place
   * picks both the value and its verdict.
   */
  lengthResultStatus: readonly (Status | '' | undefined)[]
  resistanceResults: readonly DecimalValue[]
  resistanceResultStatus: readonly (Status | '' | undefined)[]
  /**
   * Its length also tells how the results are indexed: fewer than eight entries mean that they
   * cover the job's pairs alone.
   */
  mainData?: readonly number[]
  /** The pairs that the results stand for, where they cover only the job's. */
  pairIndexes?: number[]
  /** The pair of each row. */
  displayPairIndexes?: number[]
}

interface TableProps {
  title: string
  pairs: readonly string[]
  /** The place of each row's result; none for a pair that does not go straight through. */
  places: readonly (number | undefined)[]
  results: readonly DecimalValue[]
  statuses: readonly (Status | '' | undefined)[]
  limit: DecimalValue
}

/**
 * Any status other than the two passing ones, an empty or undefined one included, shows the
 * failing picture.
 */
function Verdict({ status }: { status: Status | '' | undefined }) {
  const isPass = status === Status.PASS || status === Status.PASS_BORDER
  const { PASS, FAIL } = strings.SummaryAutoTestScreen
  return (
    <Picture
      source={isPass ? IMAGE_CONSTANT.Pass_Circle : IMAGE_CONSTANT.Fail_Circle}
      size={20}
      label={isPass ? PASS : FAIL}
    />
  )
}

/**
 * The pair's name serves as the row's key, so the names must differ from one another.
 */
function PairTable({ title, pairs, places, results, statuses, limit }: TableProps) {
  const { RESULT, LIMIT, PASS, FAIL } = strings.SummaryAutoTestScreen
  return (
    <table className={styles.table}>
      <thead>
        <tr>
          <th>{title}</th>
          <th>{RESULT}</th>
          <th>{LIMIT}</th>
          <th>{`${PASS}/${FAIL}`}</th>
        </tr>
      </thead>
      <tbody>
        {pairs.map((pair, row) => {
          // Place 0 is a valid result, which is why the checks below compare with undefined and
          // don't test for truth.
          const place = places[row]
          return (
            <tr key={pair}>
              <th>{pair}</th>
              <td>{place === undefined ? '-' : localizeDecimalString(results[place])}</td>
              <td>{localizeDecimalString(limit)}</td>
              <td>{place === undefined ? '-' : <Verdict status={statuses[place]} />}</td>
            </tr>
          )
        })}
      </tbody>
    </table>
  )
}

/** Length and resistance of each pair against their limits. */
export function CopperTestDetails({
  mainData,
  pairIndexes = allPairs,
  displayPairIndexes = allPairs,
  pairs,
  ...props
}: CopperTestDetailsProps) {
  const validity = getCopperWiremapPairValidity(mainData, pairIndexes)
  const isCompacted = (mainData?.length ?? 0) < 8
  // Finds the index of each row's result. With pairIndexes 1, 2, 3 and six wires, pair 0 is not
  // found and gets no place, while pair 3 is found at place 2 and reads the third result. With
  // eight wires the results are indexed by the pair itself. A pair that fails the validity check
  // gets no place either way.
  const places = displayPairIndexes.map(pair => {
    const place = pairIndexes.indexOf(pair)
    if (place < 0 || !validity[place]) return undefined
    return isCompacted ? place : pair
  })
  // An unset unit counts as metres. The limits arrive in the shown unit already, so they are not
  // converted here.
  const isMetric = (CurrentSettingsInfo.unitValue ?? UnitOptions.METER) === UnitOptions.METER
  const { LENGTH, RESISTANCE } = strings.ProfileDetailsScreen
  const unit = isMetric ? strings.FiberLimit.METER : strings.PDFHEADERS.LengthUnitFeet
  return (
    <section className={styles.details} data-testid="CopperTestDetails">
      <PairTable
        title={`${LENGTH} ${unit}`}
        pairs={pairs}
        places={places}
        results={props.lengthResults.map(length => Math.round(convertLengthToFeet(length)))}
        statuses={props.lengthResultStatus}
        limit={props.lengthLimit}
      />
      <PairTable
        title={`${RESISTANCE} (${strings.FiberLimit.OMEGA})`}
        pairs={pairs}
        places={places}
        results={props.resistanceResults}
        statuses={props.resistanceResultStatus}
        limit={props.resistanceLimit}
      />
    </section>
  )
}
