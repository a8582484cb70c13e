import { beforeEach, expect, test } from 'vitest'
import { DeviceInfoModel } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { CopperDocument, type ProductionTests, validateCopperTestDetails } from './copperDocument'
import { readCopperConfiguration } from './copperRanges'

const passed = { test: 'ports', pass: true }

test.each<[string, ProductionTests, boolean]>([
  ['all passed', { test_results: [passed] }, true],
  ['one failed', { test_results: [passed, { pass: false }] }, false],
  ['one says so in words', { test_results: [{ pass: 'true' }] }, false],
  ['none', { test_results: [] }, false],
  ['no list', {}, false],
  ['a failed whole', { test_results: [passed], summary: { overall_status: 'FAIL' } }, false],
])('hardware tests with %s', (_, document, expected) =>
  expect(validateCopperTestDetails(document)).toBe(expected),
)

let phone: MemoryPlatform
let record: CopperDocument
beforeEach(() => {
  phone = useMemoryPlatform()
  const device = Object.assign(new DeviceInfoModel(), { SerialNumber: 'C300', MacAddress: 'AA:01' })
  record = new CopperDocument(device)
})
const stored = () => record.state.read().document

test('what the station has measured stays in a document that is fetched anew', async () => {
  const asked: unknown[] = []
  phone.http.server = async request => {
    asked.push(await request.json())
    return Response.json({ jsonContent: { test_results: [passed], origin: 'line 4' } })
  }
  await record.fetchCopperTestDetails()
  expect(asked).toEqual([{ serialNumber: 'C300', macId: 'AA:01' }])
  record.write('auto_test', { status: 'FAIL', performed: true })
  expect(stored()?.summary?.overall_status).toBe('FAIL')
  await record.fetchCopperTestDetails()
  expect(stored()).toEqual({
    test_results: [passed],
    origin: 'line 4',
    summary: { overall_status: 'FAIL' },
    auto_test: { status: 'FAIL', performed: true },
  })
  record.write('auto_test', { status: 'PASS', performed: true })
  expect(stored()?.summary?.overall_status).toBe('PASS')
})

test.each([
  ['refuses in words', Response.json({ success: false, message: 'Not yours' }), 'Not yours'],
  [
    'sends a page',
    new Response('<html>'),
    'Failed to fetch copper test details. Please try again.',
  ],
])('a cloud that %s leaves no document', async (_, answer, problem) => {
  phone.http.server = () => answer
  await record.fetchCopperTestDetails()
  expect(record.state.read()).toEqual({ isLoading: false, isValid: false, problem })
})

test('where a browser hides the serial number, that is told', async () => {
  useMemoryPlatform({ device: { system: 'web' } })
  record = new CopperDocument(Object.assign(new DeviceInfoModel(), { MacAddress: 'AA:01' }))
  await record.fetchCopperTestDetails()
  expect(record.state.read().problem).toContain('Browsers hide the serial number')
})

test('ranges are those of the type that belongs to the hardware, and of the pair', () => {
  const document = {
    DeviceTypeFromHardwareVersion: { '2.7.00': 'Tvk3', '9.0.00': 'new' },
    TestConfigs: { autoTest25m: ['Tvk3'] },
    copper_test_ranges: {
      Tvk2: { auto_test: { resistance: { min: 1, max: 2 } } },
      Tvk3: { auto_test: { length: { min: 20, max: 30, pair_5_4: { min: 22 } } } },
    },
  }
  const read = (hardware: string) => readCopperConfiguration(document, hardware)!
  expect(read('2.7.00').key).toBe('Tvk3')
  expect(read('2.7.00').ranges.auto_test.length).toMatchObject({
    pair_1_2: { min: 20, max: 30 },
    pair_5_4: { min: 22, max: 30 },
  })
  // A type without ranges of its own has those of the others.
  expect(read('9.0.00')).toMatchObject({
    key: 'new',
    ranges: { auto_test: { resistance: { max: 2 } } },
  })
  expect([read('').key, readCopperConfiguration({})]).toEqual(['Tvk2', undefined])
})
