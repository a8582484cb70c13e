import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { store } from '../../../core/store'
import { powerMeterReadingFrame } from '../../../packets/instruments'
import type { ScriptedCentral } from '../../../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../../../platform/standIns/memory'
import { connectMpoTester, wait } from '../mpoTesterFixture'
import { ChannelInstruments } from './channelInstruments'

const LIGHT = '6600/6604'
const METER = '6600/6605'

const row = (Reference_Power: number, Offset_Error: number) => ({ Reference_Power, Offset_Error })
const constants = {
  Ref_Voltage: 2.5,
  ADC_Resolution: 14,
  Dark_Volt: 0.01,
  Dark_Volt_2: 0.02,
  Tia_Gain_RF: 100_000,
  Responisvity_SM_ShortWL: 0.904,
  Responsivity_W1: 0.987,
  CALIBRATION_1310: [row(-18, 9), row(-18, 0.15)],
  CALIBRATION_1550: [row(-18, 9), row(-20, -1.1)],
}

let central: ScriptedCentral
beforeEach(async () => {
  central = useMemoryPlatform().ble
  await connectMpoTester(constants)
  central.respond(`read ${LIGHT}`, [0, 0, 0])
  central.respond(`read ${METER}`, [0, 0])
  const Limit = { ...CurrentProfile.Limit, ShortLoss: '0.75', LongLoss: '-' }
  setCurrentProfile({ ...CurrentProfile, Limit })
})

async function open(channel?: number): Promise<ChannelInstruments> {
  const instruments = new ChannelInstruments()
  onTestFinished(instruments.open())
  await wait(200)
  if (channel) instruments.channel.set(channel)
  return instruments
}

const shown = ({ state }: ChannelInstruments['light']['instrument']) => {
  const { choice, running } = state.read()
  return [choice, running]
}

test('light is sent into the picked channel, and another wavelength only after a stop', async () => {
  const { light } = await open(7)
  const { instrument } = light
  instrument.choose('1550')
  instrument.press()
  await wait(600)
  expect([shown(instrument), light.litChannel.read()]).toEqual([['1550', '1550'], 7])
  instrument.choose('1310')
  expect(store.getState().lspmCommandSequenceInfo.isLSStarting).toBe(true)
  await wait(1000)
  instrument.press()
  await wait(100)
  expect(central.written(LIGHT)).toEqual([
    [3, 1, 7],
    [0, 0],
    [2, 1, 7],
    [0, 0],
  ])
  expect(shown(instrument)).toEqual(['1310', null])
})

test.each([
  ['stays dark', [2, 0, 7], ['1310', null]],
  ['has started all the same', [3, 1, 7], ['1550', '1550']],
])('after a change that the tester refused, its light %s', async (_, answer, result) => {
  const { light } = await open(7)
  light.instrument.press()
  await wait(600)
  central.respond(`write ${LIGHT}`, ([, isOn]) => (isOn ? new Error('busy') : undefined))
  central.respond(`read ${LIGHT}`, answer)
  light.instrument.choose('1550')
  await wait(1000)
  expect(shown(light.instrument)).toEqual(result)
})

test.each([
  ['light at 1550 nm', [3, 1, 5], [0, 0], ['1550', '1550'], null, 5],
  ['light of a multimode tester', [0, 1, 5], [0, 0], ['850', '850'], null, 5],
  ['its power meter', [2, 0, 5], [3, 1], ['1310', null], true, 3],
  ['both, on two channels', [2, 1, 5], [3, 1], ['1310', '1310'], true, 3],
  ['neither', [3, 0, 5], [3, 0], ['1310', null], null, null],
])('a tester that runs %s is taken over', async (_, light, meter, source, isOn, channel) => {
  central.respond(`read ${LIGHT}`, light)
  central.respond(`read ${METER}`, meter)
  const instruments = await open()
  expect(shown(instruments.light.instrument)).toEqual(source)
  expect(instruments.meter.instrument.state.read().running).toBe(isOn)
  expect(instruments.channel.read()).toBe(channel)
  if (source[1]) expect(instruments.light.litChannel.read()).toBe(5)
  expect([...central.written(LIGHT), ...central.written(METER)]).toEqual([])
})

function receive(adc_Count: number, gains = [1, 1]): void {
  const [opam_Gain1 = 1, opam_Gain2 = 1] = gains
  const reading = { powerMeter_Status: 1, opam_Gain1, opam_Gain2, adc_Count }
  central.notify('6600', '6606', powerMeterReadingFrame.encode(reading), 'A')
}

async function measure(channel: number) {
  const instruments = await open(channel)
  instruments.meter.instrument.press()
  await wait(600)
  return instruments
}

// The levels are worked out by hand.
test('a reading is compared with the calibration of its channel and the limit of the job', async () => {
  const { meter, channel } = await measure(2)
  receive(8000)
  expect(meter.figures.read()).toMatchObject({ count: 8000, power: -18.56, loss: 0.56 })
  expect(meter.figures.read().margin).toBeCloseTo(0.19)
  receive(8000, [10, 2])
  expect(meter.figures.read()).toMatchObject({ power: -31.61, loss: 13.61 })

  meter.wavelength.set('1550')
  receive(8000)
  expect(meter.figures.read()).toMatchObject({ power: -20.23, loss: 0.23, margin: undefined })
  // Its calibration is missing.
  channel.set(3)
  receive(8000)
  expect(meter.figures.read()).toMatchObject({ power: -19.13, loss: undefined })
  expect(central.written(METER)).toEqual([[2, 1]])
})

test('a power meter is asked when it falls silent, and measures no more after a stop', async () => {
  const { meter } = await measure(2)
  receive(8000)
  central.respond(`read ${METER}`, [2, 1])
  await wait(5100)
  expect([meter.figures.read(), meter.instrument.state.read().running]).toEqual([{}, true])
  receive(8000)
  meter.instrument.press()
  await wait(100)
  receive(2000)
  expect(meter.figures.read().count).toBe(8000)
  expect(central.written(METER)).toEqual([
    [2, 1],
    [0, 0],
  ])
})
