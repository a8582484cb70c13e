/*
 * Draws the table of the power meter's automatic mode: four quantities down, two wavelengths
 * across, and the time of the last reference below. Each cell picks its own number out of the last
 * measurement in meter.simplex.measured, while the table around it asks only whether there is a
 * measurement and whether the mode runs. From these two it decides between the table and a
 * spinner.
 */
import { useLiveValue } from '../../../core/liveValue'
import { readNumber } from '../../../core/numbers'
import { useCurrent } from '../../../core/readers'
import { Auto } from '../../../drivers/wavelengths'
import { strings } from '../../../i18n/strings'
import type { Side } from '../../../measurement/formulas'
import { findSimplexReference } from '../../../measurement/simplexReadings'
import { Spinner } from '../../../ui/Spinner'
import type { SimplexMeasured } from '../simplex/simplexMeter'
import { detailsOf } from '../simplex/simplexRecord'
import styles from './AutoFigures.module.css'
import { Figure } from './Figure'
import type { PowerMeter } from './powerMeter'
import { autoColumns } from './wavelengthSlots'

type Texts = typeof strings.LightSource_PowerMeter

/**
 * The title serves three ends: key of the row's text, React key and part of the test ID. It must
 * therefore differ from row to row.
 */
interface Row {
  title: keyof Texts
  read: (measured: SimplexMeasured, side: Side) => unknown
}

/**
 * Order of the cells in a row. The headings come from autoColumns and not from here, so both have
 * to put the short wavelength first.
 */
const sides = ['short', 'long'] as const

const rows: readonly Row[] = [
  { title: 'POWER', read: ({ levels }, side) => levels.powers[side].corrected },
  { title: 'LOSS', read: (measured, side) => detailsOf(measured)[side].LossData },
  { title: 'LOSS_LIMIT', read: (measured, side) => detailsOf(measured)[side].Limit },
  { title: 'MARGIN', read: (measured, side) => detailsOf(measured)[side].Margin },
]

function Cell({ meter, row, side }: { meter: PowerMeter; row: Row; side: Side }) {
  // Without a measurement the value is undefined, which Figure shows as a dash.
  const value = useLiveValue(meter.simplex.measured, measured =>
    measured ? readNumber(row.read(measured, side)) : undefined,
  )
  return (
    <td>
      <Figure
        value={value}
        isMargin={row.title === 'MARGIN'}
        testID={`Auto-${row.title}-${side}`}
      />
    </td>
  )
}

/** What arrives at both wavelengths of the tester. */
export function AutoFigures({ meter }: { meter: PowerMeter }) {
  const isOn = useLiveValue(meter.instrument.state, ({ running }) => running === Auto)
  const hasFigures = useLiveValue(meter.simplex.measured, measured => measured !== null)
  const referenceTime = useCurrent(() => findSimplexReference()?.DateTimeSetRef)
  const columns = useCurrent(autoColumns)
  const texts = strings.LightSource_PowerMeter
  // The spinner needs both conditions. A meter that is off and has measured nothing shows the
  // table with dashes, as nothing is on its way.
  if (isOn && !hasFigures) {
    return (
      <div className={styles.waiting}>
        <Spinner size={48} label={texts.POWER} />
      </div>
    )
  }
  return (
    <>
      <table className={styles.table}>
        <thead>
          <tr>
            <td />
            {columns.map(column => (
              <th key={column} scope="col">
                {column}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(row => (
            <tr key={row.title}>
              <th scope="row">{texts[row.title]}</th>
              {sides.map(side => (
                <Cell key={side} meter={meter} row={row} side={side} />
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <p className={styles.note}>
        {referenceTime && `${texts.LAST_SETREF_ON} ${String(referenceTime)}`}
      </p>
    </>
  )
}
