import { expect, test } from 'vitest'
import {
  fiberToolRows,
  type HubConditions,
  type TestConditions,
  testButtonState,
} from './hubControls'

/** A connected tester with its cable in place, and nothing else going on. */
const ready: TestConditions = {
  toolStatusPending: false,
  isReading: false,
  lightSourcePowerMeterOn: false,
  simplexOn: false,
  vflOn: false,
  vflBusy: false,
  vflData: false,
  isConnected: true,
  automatedTestInProgress: false,
  isSimplexJob: false,
  isRemote: false,
  hasLabel: true,
  hasInstruments: true,
  hasVFL: true,
  isCableLive: false,
  isToneOn: false,
  remoteMPOBlocked: false,
  mpoWiremapInvalid: false,
  fiberLinkNotReady: false,
}

test.each<[string, Partial<TestConditions>, isDisabled: boolean, isGreyed: boolean]>([
  ['with everything in place', {}, false, false],
  ['without a cable', { fiberLinkNotReady: true }, true, false],
  ['before the tester has said what is on', { toolStatusPending: true }, true, true],
  [
    'within a series, which does not wait for that',
    { toolStatusPending: true, automatedTestInProgress: true },
    false,
    false,
  ],
  ['without a tester', { isConnected: false }, true, true],
  ['without a label', { hasLabel: false }, true, true],
  ['for a simplex job', { isSimplexJob: true }, true, true],
  ['while the light source is on', { lightSourcePowerMeterOn: true }, true, true],
  ['while the tone generator is on', { isToneOn: true }, true, true],
  ['on a cable under power', { isCableLive: true }, true, true],
  ['on the far MPO tester, where it explains', { remoteMPOBlocked: true }, false, true],
  [
    'there with an invalid wiremap',
    { remoteMPOBlocked: true, mpoWiremapInvalid: true },
    true,
    true,
  ],
])('the test button %s', (_, changes, isDisabled, isGreyed) => {
  expect(testButtonState({ ...ready, ...changes })).toEqual({ isDisabled, isGreyed })
})

const pressable = (changes: Partial<HubConditions>): string[] => {
  const now = { ...ready, ...changes }
  const buttons = fiberToolRows.flat()
  return buttons
    .filter(button => !button.isDisabled(now) && !button.isBusy?.(now))
    .map(({ picture }) => picture)
}

test.each<[string, Partial<HubConditions>, string[]]>([
  ['a dual-ended job', {}, ['SetRef', 'InspectionIcon', 'lspmEnable', 'trcEnable', 'VFLIcon']],
  [
    'a simplex job',
    { isSimplexJob: true },
    ['InspectionIcon', 'lspmEnable', 'VFLIcon', 'simplexEnable'],
  ],
  [
    'a running light source',
    { lightSourcePowerMeterOn: true },
    ['InspectionIcon', 'lspmEnable', 'VFLIcon'],
  ],
  ['the far tester', { isRemote: true }, ['SetRef', 'InspectionIcon', 'lspmEnable', 'VFLIcon']],
  ['no tester', { isConnected: false }, ['InspectionIcon']],
  ['a series of tests', { automatedTestInProgress: true }, ['VFLIcon']],
  [
    'a tester that is being read',
    { isReading: true, vflBusy: true },
    ['SetRef', 'InspectionIcon', 'trcEnable'],
  ],
])('tools for %s', (_, changes, buttons) => {
  expect(pressable(changes)).toEqual(buttons)
})
