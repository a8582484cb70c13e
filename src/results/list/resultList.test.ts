import { beforeEach, expect, test, vi } from 'vitest'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../../core/current'
import { platform } from '../../platform/platform'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { sanitizeFileName } from '../../storage/fileNames'
import { createResultList, titleOf } from './resultList'

const job = { ProjectName: 'Tower', ProfileName: 'Riser' }
const names = [
  'F1$&A10$&Fail*$&-$&999$&1000',
  'F1$&a2$&Pass$&12.5$&1003$&1000',
  'I1$&A2$&Info$&1002',
  'FI1$&A1$&Pass*$&30$&1001$&1000',
  'F1$&A3$^+TRC$&Pass$&7$&1004$&1000$&TRC Test',
  'C1$&A7$&Fail$&40$&1005$&1000',
]

const ask = vi.fn()

async function openList(shown?: string) {
  const list = createResultList(job, { ask, report: vi.fn(), showStatistics: vi.fn() }, shown)
  await list.load()
  return list
}

beforeEach(async () => {
  useMemoryPlatform()
  setCurrentSettingsInfo({})
  ask.mockClear()
  const folder = 'Marvex/Projects/Tower/Riser/TestResults'
  for (const name of names) {
    await platform.files.write(`${folder}/${sanitizeFileName(name)}.json`, 'never read')
  }
})

test.each([
  ['Date', 'A7, A3, a2, A2 (Inspection), A1, A10'],
  ['Label', 'A1, a2, A2 (Inspection), A3, A7, A10'],
  ['Pass/Fail', 'A1, A3, a2, A2 (Inspection), A10, A7'],
])('sorted by %s, the choice stays for the next time', async (label, found) => {
  const first = await openList()
  const order = first.table.orders!.find(one => one.label === label)!
  first.orderBy(order)
  expect(first.shown().map(titleOf).join(', ')).toBe(found)
  expect(CurrentSettingsInfo.testResultFilter).toBe(label)
  expect((await openList()).shown().map(titleOf).join(', ')).toBe(found)
})

test.each([
  ['Total', 'A7, A3, a2, A2 (Inspection), A1, A10'],
  ['Pass', 'A3, a2, A1'],
  ['Fail', 'A7, A10'],
])('opened for %s, it shows those', async (status, found) => {
  const list = await openList(status)
  expect(list.shown().map(titleOf).join(', ')).toBe(found)
})

test('an inspection has no operator to change', async () => {
  const list = await openList()
  list.start(list.table.actions.find(({ label }) => label() === 'Change Operator')!)
  list.toggle(list.shown().find(({ InspectionOnly }) => InspectionOnly)!)
  expect(list.selection()).toEqual([])
  list.toggleAll()
  list.run()
  const { action, results } = ask.mock.calls[0]![0]
  expect([action, results.map(titleOf)]).toEqual([
    'changeOperator',
    ['A7', 'A3', 'a2', 'A1', 'A10'],
  ])
})
