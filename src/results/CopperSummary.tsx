import { EthernetMapConverted } from '../copper/EthernetMapConverted'
import { heightOf } from '../copper/wiremapPicture'
import { Status, UnitOptions } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import type { CopperTestResult, PoEData } from '../core/records'
import { preparePairCombinations } from '../drivers/copperPairs'
import { withUnit } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { describeStatus, getTestOptionText } from '../i18n/texts'
import { classNames } from '../ui/classNames'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import { SummaryRow, type SummaryRowProps } from '../ui/SummaryRow'
import summary from '../ui/summary.module.css'
import { Card, screenScale } from '../ui/theme'
import styles from './CopperSummary.module.css'
import { readCable, readPort } from './copperValues'

function portRows(port: PoEData): SummaryRowProps[] {
  const texts = strings.SummaryAutoTestScreen
  const values = readPort(port)
  return [
    { label: texts.POECLASS, value: values.class, testID: 'poeClass' },
    { label: texts.POEType, value: values.type, testID: 'poeType' },
    { label: texts.POEVoltage, value: values.voltage, testID: 'poeVoltage' },
    { label: texts.POEWattage, value: { text: withUnit(values.wattage) }, testID: 'poeWattage' },
    { label: texts.POEPair, value: values.pair, testID: 'poePair' },
  ]
}

function cableRows(result: CopperTestResult): SummaryRowProps[] {
  const { LENGTH, RESISTANCE } = strings.ProfileDetailsScreen
  const { length, resistance } = readCable(result)
  return [
    { label: `${LENGTH} (${length.unit})`, value: length, testID: 'copperLength' },
    { label: `${RESISTANCE} (${resistance.unit})`, value: resistance, testID: 'copperResistance' },
    {
      label: strings.SummaryAutoTestScreen.COPPER_PINOUT,
      value: { text: getTestOptionText(result.ProjectProfileDetail.TestOption) },
      testID: 'copperPinout',
    },
  ]
}

function Figure({ label, value: { text, status }, testID }: SummaryRowProps) {
  const isFail = status === Status.FAIL
  return (
    <div>
      <dt>{label}</dt>
      <dd className={classNames(isFail && styles.fail)} data-testid={testID}>
        {text}
        {isFail && (
          <Picture source={IMAGE_CONSTANT.Fail_Circle} size={18} label={describeStatus(status)} />
        )}
      </dd>
    </div>
  )
}

/** High enough for the cable's wires to stay apart, and no higher. */
function pictureHeight({ Main_Data: main = [], Remote_Data: remote = [] }: CopperTestResult) {
  const rows = Math.max(main.length, remote.length, 2)
  const drawn = heightOf(rows, 360) + 28
  return Math.min(Card.COPPER_WIREMAP_HEIGHT, Math.max(150, drawn + 8 * rows + 20))
}

/** A finished copper result at a glance. */
export function CopperSummary({ result }: { result: CopperTestResult }) {
  const { PoEData: port, ProjectProfileDetail: job } = result
  if (port?.isPoE) {
    return (
      <dl className={summary.rows} data-testid="CopperSummary">
        {portRows(port).map(row => (
          <SummaryRow key={row.testID} {...row} />
        ))}
      </dl>
    )
  }
  // Where the summary has a view of its own, the picture takes the room that is left.
  const height = `clamp(21rem, 100cqh - 7rem, ${screenScale(pictureHeight(result))})`
  return (
    <section className={styles.summary} data-testid="CopperSummary">
      <dl className={styles.figures}>
        {cableRows(result).map(row => (
          <Figure key={row.testID} {...row} />
        ))}
      </dl>
      <div className={styles.picture} style={{ height }}>
        <EthernetMapConverted
          isPatched={result.isPatched}
          isHighVoltage={result.isHighVoltage}
          isMiswire={result.isMiswire}
          isSplit={result.isSplit}
          isShort={result.isShort}
          isOpen={result.isOpen}
          isCrossover={result.isCrossover}
          remoteId={result.remoteId}
          main={result.Main_Data}
          remote={result.Remote_Data}
          short={result.Short_Data}
          length={result.Length}
          resistance={result.Resistance}
          type={job.TestOption?.includes('A') ? 'A' : 'B'}
          lengthUnit={CurrentSettingsInfo.unitValue ?? UnitOptions.METER}
          sheildStatus={result.Shielded}
          expectedMain={preparePairCombinations(String(job.Cable.PairCombinations ?? ''))}
          showConfiguredPairsOnly={false}
        />
      </div>
    </section>
  )
}
