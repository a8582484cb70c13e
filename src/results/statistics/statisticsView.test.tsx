// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storeNewResults } from '../../../e2e/storedResults'
import { ActionFileType, LabelSchemeType, ProfileType, Status } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { AnyTestResult, ProjectProfileModel } from '../../core/records'
import { writeLabels } from '../../repositories/labelFiles'
import { generateFileName } from '../../repositories/resultNames'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { StorageManager } from '../../storage/storageManager'
import { StackView } from '../../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import { ChartModal } from './ChartModal'
import { CurrentJobStatistics } from './CurrentJobStatistics'

setUpPhone()

const template = { ...CurrentProfile, ProfileName: 'Riser' }
const path = { ProjectName: template.Project.Name, ProfileName: 'Riser' }
const useJob = (changes: Partial<ProjectProfileModel> = {}) =>
  setCurrentProfile({ ...template, ...changes })
beforeEach(() => useJob())
afterEach(() => vi.restoreAllMocks())

const nothing = () => {}
const StatisticScreen = { load: () => import('./unused/StatisticScreen') }
const openTab = async (tab: string) => {
  press(`ResultTab-${tab}`)
  await wait(100)
}
const cells = () => screen.getAllByRole('cell').map(({ textContent }) => textContent)
const chart = () => screen.getByRole('img').getAttribute('aria-label')
const view = () => textOf('StatisticsView')
const bars = (counts: number[], start: number, width: number) =>
  counts
    .map((count, bar) => `${start + bar * width}-${start + (bar + 1) * width}: ${count}`)
    .join(', ')

test('the figures of every tab are those of a plain count', async () => {
  await writeLabels(
    path,
    Array.from({ length: 150 }, (_, index) => `A-${index}`),
  )
  const statuses = [Status.PASS, Status.PASS, Status.FAIL, Status.PASS_BORDER, Status.FAIL_BORDER]
  let pass = 0
  let fail = 0
  const lengths = [0, 0, 0, 0, 0]
  const margins = [0, 0, 0, 0, 0]
  for (let index = 0; index < 101; index++) {
    const status = statuses[(index * 3) % 5]!
    const length = 1 + ((index * 17) % 101)
    const ways = [((index * 7) % 30) - 4.5, ((index * 11) % 30) - 4.5] as const
    // A cord that was tested on the way is no cable of the job.
    const isCord = index === 100
    const ID = generateFileName({
      label: `A-${index}`,
      status,
      length,
      timeStamp: 1 + index,
      isCord,
    })
    const result = {
      ID,
      Length: length,
      TestStatus: status,
      ProjectProfileDetail: template,
      F1Short_MR_TestDetail: { Margin: ways[0] },
      F2Short_RM_TestDetail: { Margin: String(ways[1]) },
      F1Long_MR_TestDetail: { Margin: '-' },
    }
    await new StorageManager().writeFile(result, ActionFileType.TESTRESULT, path)
    if (isCord) continue
    margins[Math.floor((Math.min(...ways) + 10) / 10)]!++
    if (status.startsWith('Pass')) pass++
    else fail++
    lengths[length < 20 ? 0 : length < 40 ? 1 : length < 60 ? 2 : length < 80 ? 3 : 4]!++
  }
  show(<CurrentJobStatistics ok={nothing} />)
  expect(view()).toBe('Loading...')
  await wait(100)
  const share = (count: number) => `${((count / 150) * 100).toFixed(2)}%`
  const figures = [pass, fail, 150 - pass - fail].flatMap(count => [`${count}`, share(count)])
  expect(cells().slice(-6)).toEqual(figures)

  await openTab('passFail')
  expect(cells().slice(-4)).toEqual([`${pass}`, `${pass}%`, `${fail}`, `${fail}%`])

  await openTab('length')
  // The longest has 101 m.
  expect(chart()).toBe(`Cable Length (m). ${bars(lengths, 0, 20).replace('80-100', '80-101')}`)
  await openTab('shortMargin')
  expect(chart()).toBe(`Margin - 850nm. ${bars(margins, -10, 10)}`)
  await openTab('longMargin')
  expect(view()).toBe('No data available')
})

test('the statistics as a screen of their own count 300 results of all kinds', async () => {
  const log = vi.spyOn(console, 'error')
  const job = { project: path.ProjectName, job: path.ProfileName }
  const results = await storeNewResults({ ...job, inspected: ['B-1'] })
  await writeLabels(
    path,
    results.map(({ Id }) => Id!),
  )
  let pass = 0
  let fail = 0
  const lengths = [0, 0, 0, 0, 0]
  const margins = [0, 0, 0, 0, 0]
  let cords = 0
  for (const result of results) {
    if (result.ProjectProfileDetail.Limit.Name === 'TRC') {
      cords++
      continue
    }
    const details = Object.entries(result).filter(([name]) => /^F\d+Short_/.test(name))
    const found = details.flatMap(([, { Margin }]) => (Margin === undefined ? [] : Number(Margin)))
    if (found.length > 0) margins[Math.min(...found) < 0 ? 0 : 1]!++
    if (result.TestStatus?.startsWith('Pass')) pass++
    else if (!('PoEData' in result)) fail++
    // A port has none.
    const length = Math.min(
      ...[result.Length ?? []]
        .flat()
        .filter(value => value !== '-')
        .map(Number),
    )
    if (length < Number.POSITIVE_INFINITY) lengths[Math.min(4, Math.floor(length / 50))]!++
  }
  await StatisticScreen.load()
  show(<StackView routes={{ StatisticScreen }} initialRouteName="StatisticScreen" />)
  await wait(200)
  expect(cells().filter(text => /^\d+$/.test(text))).toEqual([pass, fail, cords].map(String))
  await openTab('length')
  expect(chart()).toBe(`Cable Length (m). ${bars(lengths, 0, 50)}`)
  await openTab('shortMargin')
  await wait(500)
  expect(chart()).toBe(`Margin - 850nm. ${bars(margins, -10, 10)}`)
  expect(log).not.toHaveBeenCalled()
})

test('a job that makes up its labels on the way has no brief, and no share of nothing', async () => {
  const LabelScheme = { ...template.LabelScheme, LabelSchmeType: LabelSchemeType.ADHOCLABEL }
  useJob({ LabelScheme, ProfileType: ProfileType.LPCU })
  show(<ChartModal passCount={0} failCount={0} cableLength={[]} ok={nothing} />)
  const tabs = screen.getAllByRole('tab').map(tab => [tab.textContent, tab.matches(':disabled')])
  expect(tabs).toEqual([
    ['Pass/Fail', true],
    ['Cable\nLength', true],
    ['Resistance', true],
  ])
  expect(cells().slice(-4)).toEqual(['0', '0%', '0', '0%'])
})

test('an automotive job has margins at the wavelengths of its testers', async () => {
  useJob({ ProfileType: ProfileType.ATF })
  show(<ChartModal passCount={1} failCount={0} cableLength={[]} ok={nothing} />)
  const tabs = screen.getAllByRole('tab').map(tab => tab.textContent)
  expect(tabs.slice(-2)).toEqual(['Margin\n980nm', 'Margin\n850nm'])
})

test('labels that cannot be read are no untested ones, and are looked for again', async () => {
  const ok = vi.fn()
  show(<ChartModal passCount={1} failCount={2} cableLength={[]} ok={ok} />)
  await wait(100)
  expect(view()).toContain('Something went wrong')
  await writeLabels(path, ['A-1', 'A-2'])
  press('FindAgain')
  await wait(100)
  expect(cells().slice(-6)).toEqual(['1', '20.00%', '2', '40.00%', '2', '40.00%'])
  press('CloseStatistics')
  expect(ok).toHaveBeenCalledOnce()
})

/** Results that come one by one, when the test says so. */
function readByHand() {
  let read = 0
  let answer: (isFine: boolean) => void = nothing
  const next = (isFine = true) => act(async () => answer(isFine))
  vi.spyOn(TestResultRepo, 'readTestResultsInGroups').mockImplementation(async function* () {
    for (const share of [0.25, 0.5, 0.75, 1]) {
      read++
      const isFine = await new Promise<boolean>(resolve => {
        answer = resolve
      })
      if (!isFine) throw new Error('gone')
      const results = [{ Resistance: [share * 4] }] as unknown as AnyTestResult[]
      yield { results, share }
    }
  })
  return { next, count: () => read }
}

test('results are read only while their tab is open, which shows how far it is', async () => {
  useJob({ ProfileType: ProfileType.LPCU })
  const results = readByHand()
  show(<ChartModal passCount={4} failCount={0} cableLength={[]} ok={nothing} />)
  await wait(100)
  expect(results.count()).toBe(0)
  await openTab('resistance')
  await results.next()
  expect(view()).toContain('25%')
  await openTab('passFail')
  await results.next()
  expect(results.count()).toBe(2)
  await openTab('resistance')
  expect(view()).toContain('50%')
  await results.next()
  await results.next()
  expect(chart()).toBe('Resistance. 1-2: 1, 2-3: 1, 3-4: 1, 4-5: 1, 5-6: 0')
  expect(results.count()).toBe(4)
})

test('a reading that fails says so, and begins anew', async () => {
  useJob({ ProfileType: ProfileType.LPCU })
  const results = readByHand()
  show(<ChartModal passCount={4} failCount={0} cableLength={[]} ok={nothing} />)
  await openTab('resistance')
  await results.next()
  // Also when nobody looks just then.
  await openTab('passFail')
  await results.next(false)
  await openTab('resistance')
  expect(view()).toContain('Something went wrong')
  press('FindAgain')
  for (let group = 0; group < 4; group++) await results.next()
  expect(chart()).toBe('Resistance. 1-2: 1, 2-3: 1, 3-4: 1, 4-5: 1, 5-6: 0')
})
