import { formatEpochDateTime } from '../../core/times'
import { formatDecimalNumber } from '../../i18n/decimals'
import { strings } from '../../i18n/strings'
import { toDocument } from '../../reports/page'
import { identifyTester } from '../certificate/certificate'
import { storedRow, wavelengths } from './calibratedDevice'
import { nameOf } from './calibrationTexts'
import type { FiberCalibration } from './fiberCalibration'

const styles = `
@page { size: A4; margin: 0 }
body { margin: 0; font: 14px/1.4 Arial, Helvetica, sans-serif; color: #111; background: #fff }
.sheet { position: relative; box-sizing: border-box; width: 210mm; height: 296mm; padding-top: 20mm }
h1 { margin: 0 0 8mm; font-size: 20px; text-align: center }
table { width: 80%; margin: 0 auto 20px; border-collapse: collapse }
th, td { padding: 2mm 3mm; border: 1px solid #000; text-align: left; overflow-wrap: anywhere }
.live { text-align: center }
footer { position: absolute; right: 10mm; bottom: 10mm; font-size: 0.75em }
`

/** For narrow columns on a screen; paper would show it. */
const SOFT_HYPHEN = '\u00ad'

const countText = (count: number | undefined): string => (count === undefined ? '-' : `${count}`)

/** What the calibration's screen shows at this moment, on one sheet. */
function CalibrationReport({ calibration }: { calibration: FiberCalibration }) {
  const { device, dark, light } = calibration
  const { record } = device
  const { first, second } = dark.counts.read()
  const texts = strings.CalibrationScreen
  const { serialNumber, model } = identifyTester(record)
  return (
    <section className="sheet">
      <h1>{texts.CALIBRATIONDETAILS}</h1>
      <table>
        <thead>
          <tr>
            <th>{texts.WAVELENGTH + texts.NM}</th>
            <th>{texts.INPUTPOWER.replace(SOFT_HYPHEN, '') + texts.DB}</th>
            <th>{texts.ADC_COUNT}</th>
          </tr>
        </thead>
        <tbody>
          <tr>
            <td>{texts.DARKVOLTAGE}</td>
            <td>{first === undefined ? '' : formatDecimalNumber(record.Dark_Volt, 2)}</td>
            <td>{[first, second].map(countText).join('/')}</td>
          </tr>
          {wavelengths.map(wavelength => {
            const { Reference_Power, ADC_Count } = storedRow(record, wavelength)
            return (
              <tr key={wavelength}>
                <td>{nameOf(wavelength, device)}</td>
                <td>{formatDecimalNumber(Reference_Power, 2)}</td>
                <td>{countText(ADC_Count)}</td>
              </tr>
            )
          })}
          <tr>
            <td colSpan={3} className="live">
              {`${texts.ADC_COUNT} : ${countText(light.count.read())}`}
            </td>
          </tr>
        </tbody>
      </table>
      <table>
        <tbody>
          {[
            [texts.TESTINSTRUMENT, model],
            [texts.SERIALNUMBER, serialNumber],
            [texts.CALIBRATIONDATE, formatEpochDateTime(record.CalibrationDate)],
          ].map(([title, text]) => (
            <tr key={title}>
              <td>{`${title} : ${text}`}</td>
            </tr>
          ))}
        </tbody>
      </table>
      <footer>{`${texts.REPORTPRINTED} : ${new Date().toLocaleString()}`}</footer>
    </section>
  )
}

export const toCalibrationReport = (calibration: FiberCalibration): string =>
  toDocument(<CalibrationReport calibration={calibration} />, styles)
