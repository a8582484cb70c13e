/*
 * Turns one finished copper result into a list of labelled rows and, for a cable, a wiremap
 * picture beneath them. The flag isPoE in the result's PoEData decides between two layouts: a live
 * port gets rows of port values and no picture, anything else gets length, resistance and pinout
 * with the picture. The rows are plain props that a shared SummaryRow renders, so both layouts go
 * through the same list. The picture's height is worked out from the number of wires before the
 * drawing is placed in it.
 */
import { UnitOptions } from '../core/constants'
import { preparePairCombinations } from '../core/copperWiremap'
import { CurrentSettingsInfo } from '../core/current'
import type { CopperTestResult, PoEData } from '../core/records'
import { withUnit } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { getTestOptionText } from '../i18n/texts'
import { SummaryRow, type SummaryRowProps } from '../ui/SummaryRow'
import summary from '../ui/summary.module.css'
import { Card } from '../ui/theme'
import styles from './CopperSummary.module.css'
import { readCable, readPort } from './copperValues'
import { EthernetMapConverted } from './EthernetMapConverted'
import { BASE_WIREMAP_ROW_HEIGHT } from './wiremapPicture'

/**
 * Wattage is put into words by withUnit and wrapped as text, while the other values from readPort
 * go to the row as they are.
 */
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
  // readCable supplies the unit along with the value, so the label and the figure beside it cannot
  // disagree about metres or feet.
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

/** High enough for the cable's wires to stay apart, and no higher. */
function pictureHeight({ Main_Data: main = [], Remote_Data: remote = [] }: CopperTestResult) {
  // The longer list counts, and a result with no wires still gets the room of two rows.
  const rows = Math.max(main.length, remote.length, 2)
  const drawn = (BASE_WIREMAP_ROW_HEIGHT * rows + 50) * 0.9 + 28
  // The card's limit is applied last, so it wins even over the minimum of 150. With a row height
  // of 26, for example, four wires give 166.6 drawn and 218.6 in all.
  return Math.min(Card.COPPER_WIREMAP_HEIGHT, Math.max(150, drawn + 8 * rows + 20))
}

/** A finished copper result at a glance. */
export function CopperSummary({ result }: { result: CopperTestResult }) {
  const { PoEData: port, ProjectProfileDetail: job } = result
  // The strict comparison makes a missing PoEData or a missing flag count as a cable, and it also
  // narrows port for portRows.
  const isPort = port?.isPoE === true
  // A test option without a capital A, or none at all, is drawn as type B. An unset length unit
  // means metres.
  return (
    <section className={summary.summary} data-testid="CopperSummary">
      <dl className={summary.rows}>
        {(isPort ? portRows(port) : cableRows(result)).map(row => (
          <SummaryRow key={row.testID} {...row} />
        ))}
      </dl>
      {!isPort && (
        <div className={styles.picture} style={{ height: `${pictureHeight(result) / 10}rem` }}>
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
      )}
    </section>
  )
}
