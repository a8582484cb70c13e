// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { setCurrentDeviceInfo, setSimplexSetRefInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { SetRefrenceModel } from '../../../core/records'
import { connectedTester } from '../../../measurement/setReference'
import { readSimplexLevels, simplexPowerMeter } from '../../../measurement/simplexReadings'
import { setUpPhone, show, textOf } from '../../../ui/testFrame'
import { hears, simplexTester } from '../simplex/simplexFixture'
import { AutoFigures } from './AutoFigures'
import { PowerMeter } from './powerMeter'

setUpPhone()

test.each([
  ['its own reference, but no limit for an unknown length', true, ['-18.62', '0.62', '-', '-']],
  ['another tester’s reference', false, ['-18.62', '-', '-', '-']],
])('the light at both wavelengths, with %s', (_, isOwn, shown) => {
  setCurrentDeviceInfo(simplexTester)
  const NearMeasurement = { Loss_ShortWaveLength: -18, Loss_LongWaveLength: -18 }
  const TakenBy = isOwn ? connectedTester() : 'another'
  setSimplexSetRefInfo(Object.assign(new SetRefrenceModel(), { NearMeasurement, TakenBy }))
  const tested = { job: CurrentProfile }
  const levels = readSimplexLevels(hears(9000))
  const meter = new PowerMeter()
  meter.simplex.measured.set({ ...simplexPowerMeter(levels, '', tested), levels, tested })
  show(<AutoFigures meter={meter} />)
  const rows = ['POWER', 'LOSS', 'LOSS_LIMIT', 'MARGIN']
  expect(rows.map(row => textOf(`Auto-${row}-short`))).toEqual(shown)
})
