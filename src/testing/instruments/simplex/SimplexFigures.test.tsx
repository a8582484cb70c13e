// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { ProfileLimit_Type, ProfileType } from '../../../core/constants'
import { setCurrentDeviceInfo, setSimplexSetRefInfo } from '../../../core/current'
import { CurrentProfile } from '../../../core/currentProfile'
import { SetRefrenceModel } from '../../../core/records'
import { connectedTester } from '../../../measurement/setReference'
import { readSimplexLevels, simplexPowerMeter } from '../../../measurement/simplexReadings'
import { press, setUpPhone, show, textOf } from '../../../ui/testFrame'
import { SimplexFigures } from './SimplexFigures'
import { hears, simplexTester } from './simplexFixture'
import { SimplexTest } from './simplexTest'

setUpPhone()

const allowed = { ...CurrentProfile.Limit, ShortLoss: 2, LongLoss: 2 }
const certified = { ...CurrentProfile.ProfileLimit, Type: ProfileLimit_Type.AppCertification }

/** A single-mode fiber of 120 m, whose application carries 100 m, at a multimode tester. */
function showFiber({ hasReference = true, length = '120' } = {}): void {
  setCurrentDeviceInfo(simplexTester)
  const NearMeasurement = { Loss_ShortWaveLength: -18, Loss_LongWaveLength: -18 }
  const TakenBy = hasReference ? connectedTester() : 'another'
  setSimplexSetRefInfo(Object.assign(new SetRefrenceModel(), { NearMeasurement, TakenBy }))
  const job = { ...CurrentProfile, ProfileType: ProfileType.SMF, Limit: allowed }
  const tested = { job: { ...job, ProfileLimit: certified }, maximumLength: 100 }
  const levels = readSimplexLevels(hears(9000))
  const fiber = new SimplexTest()
  fiber.length.set(length)
  const measured = { ...simplexPowerMeter(levels, length, tested), levels, tested }
  show(<SimplexFigures test={fiber} measured={measured} />)
}

test('a fiber that is too long for its application has failed, and its length says why', () => {
  showFiber()
  expect(textOf('TestVerdict')).toBe('Fail')
  // The light is that of the tester, whatever the job is for.
  expect(document.body.textContent).toMatch(/850 nm.*1300 nm.*Fail.*Fail.*Loss/)
  press('ResultTab-summary')
  expect(document.querySelector('[data-testid=simplexLengthFailIcon]')).not.toBeNull()
})

test('a fiber of unknown length has no verdict, and is asked for its length', () => {
  showFiber({ length: '' })
  expect(document.querySelector('[data-testid=TestVerdict]')).toBeNull()
  expect(textOf('Remark')).toBe('Length is required')
})

test('without a reference of its own the tester shows its levels, but no loss and no verdict', () => {
  showFiber({ hasReference: false })
  expect(document.querySelector('[data-testid=TestVerdict]')).toBeNull()
  expect(document.body.textContent).toMatch(/Result--Power \(dBm\)-1\d\.\d\d.*Loss \(dB\)--/)
})
