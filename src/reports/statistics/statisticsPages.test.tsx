// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, ProfileType, Status } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import type { AnyTestResult, ProjectProfileModel } from '../../core/records'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { writeLabels } from '../../repositories/labelFiles'
import { generateFileName } from '../../repositories/resultNames'
import { StorageManager } from '../../storage/storageManager'
import { toDocument } from '../page'
import type { JobReport } from '../report'
import { figuresOf, generateStatisticsReport } from './statisticsPages'

beforeEach(() => void useMemoryPlatform())

const path = { ProjectName: 'Tower', ProfileName: 'Riser <A>' }

const reportOf = (changes: Partial<ProjectProfileModel> = {}): JobReport => ({
  projectName: path.ProjectName,
  profileName: path.ProfileName,
  profileContent: { ...CurrentProfile, ...changes },
  pageSize: 'A4',
  logo: 'data:,',
  printedAt: 0,
})

async function store(label: string): Promise<void> {
  const result = { ID: generateFileName({ label }), ProjectProfileDetail: CurrentProfile }
  await new StorageManager().writeFile(result, ActionFileType.TESTRESULT, path)
}

async function print(results: object[], report = reportOf()): Promise<HTMLElement> {
  const body = document.createElement('body')
  const figures = results.map(result => figuresOf(result as AnyTestResult, report.profileContent))
  const pages = await generateStatisticsReport(figures, report)
  body.innerHTML = toDocument(pages, '').replace(/.*<body>/, '')
  return body
}

const texts = (body: HTMLElement, selector: string): string[] =>
  [...body.querySelectorAll(selector)].map(element => element.textContent ?? '')

const statuses = Object.values(Status)
const results = Array.from({ length: 97 }, (_, index) => ({
  TestStatus: statuses[(index * 7) % statuses.length],
  Length: (index * 37) % 101,
  F1Short_MR_TestDetail: { Margin: ((index * 13) % 50) / 10 },
}))

test('the figures are those of a plain count', async () => {
  const labels = Array.from({ length: 120 }, (_, index) => `A-${index}`)
  await writeLabels(path, labels)
  // More of them are tested than are reported.
  await Promise.all(labels.slice(0, 110).map(store))
  let pass = 0
  let fail = 0
  const bars = [0, 0, 0, 0, 0]
  for (const { TestStatus, Length } of results) {
    if (TestStatus === 'Pass' || TestStatus === 'Pass*') pass++
    if (TestStatus === 'Fail' || TestStatus === 'Fail*') fail++
    // Without a length.
    if (Length === 0) continue
    if (Length < 20) bars[0]!++
    else if (Length < 40) bars[1]!++
    else if (Length < 60) bars[2]!++
    else if (Length < 80) bars[3]!++
    else bars[4]!++
  }
  const ratio = (count: number, total: number) => `${((count / total) * 100).toFixed(2)}%`
  const body = await print(results)
  expect(texts(body, 'tbody td')).toEqual([
    ...[pass, fail, 10].flatMap(count => [String(count), ratio(count, pass + fail + 10)]),
    ...[pass, fail].flatMap(count => [String(count), ratio(count, pass + fail)]),
  ])
  expect(texts(body, '.chart-card-title')).toEqual([
    'Job Brief',
    'Pass / Fail',
    'Cable Length (m)',
    'Margin - 850nm',
    'Margin - 1300nm',
  ])
  const charts = [...body.querySelectorAll('svg')].map(svg => svg.getAttribute('aria-label'))
  const [a, b, c, d, e] = bars
  expect(charts[2]).toBe(
    `Cable Length (m). 0-20: ${a}, 20-40: ${b}, 40-60: ${c}, 60-80: ${d}, 80-100: ${e}`,
  )
  expect(charts[4]).toBe(
    'Margin - 1300nm. 0 to 10: 0, 10 to 20: 0, 20 to 30: 0, 30 to 40: 0, 40 to 50: 0',
  )
  expect(texts(body, '.right')).toEqual(['Job-Riser <A>', 'Job-Riser <A>'])
})

test.each([
  [
    'results of labels that a job no longer has leave its own untested',
    {},
    ['2', '50.00%', '1', '25.00%', '1', '25.00%'],
  ],
  [
    'a job that makes up its labels on the way has no total',
    { LabelScheme: { ...CurrentProfile.LabelScheme, LabelSchmeType: LabelSchemeType.ADHOCLABEL } },
    ['2', '66.67%', '1', '33.33%', '-', '-'],
  ],
])('%s', async (_, changes, cells) => {
  await writeLabels(path, ['A-1'])
  const tested = [Status.PASS, Status.FAIL, Status.PASS_BORDER].map(TestStatus => ({ TestStatus }))
  expect(texts(await print(tested, reportOf(changes)), 'tbody td').slice(0, 6)).toEqual(cells)
})

test('a copper job is shown by its lowest resistances', async () => {
  await writeLabels(path, [])
  const copper = [{ TestStatus: Status.INFO, Resistance: [4.5, '3.2', '-'], Length: [20] }]
  const body = await print(copper, reportOf({ ProfileType: ProfileType.LPCU }))
  expect(texts(body, '.chart-card-title').slice(2)).toEqual(['Cable Length (m)', 'Resistance (Ω)'])
  expect(texts(body, 'tbody td')).not.toContain('%')
  expect(body.querySelectorAll('svg')[3]?.getAttribute('aria-label')).toContain(' 3-4: 1, 4-5: 0')
})

test('without a list of labels there is no section', async () => {
  await expect(print([])).rejects.toThrow()
})
