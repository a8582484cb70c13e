// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { makeResults, type ResultKind, storeNewResults } from '../../../e2e/storedResults'
import { UnitOptions } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { type AnyTestResult, SetRefrenceModel, type TestResultModel } from '../../core/records'
import { store } from '../../core/store'
import { navigationRef, type Routes } from '../../ui/navigation'
import { type RouteTable, StackView } from '../../ui/StackView'
import { phone, setUpPhone, show, textOf, wait } from '../../ui/testFrame'

/**
 * The folder below is built from these names, and the same names go into the made results, so the
 * tests find their files there.
 */
const place = { project: 'Tower', job: 'Riser' }
const folder = `Marvex/Projects/${place.project}/${place.job}/TestResults`
/**
 * Taken before a test replaces the current profile, so each test starts from the same job and
 * changes do not pile up.
 */
const initialJob = CurrentProfile

const Home = () => <p>Home</p>
const routes: RouteTable = {
  NewHomeScreen: { load: async () => ({ default: Home }) },
  TestResultShow: { load: () => import('./TestResultShowScreen') },
}

setUpPhone()
// The first import of the screen may take long. Doing it here, with a minute to spare, keeps it
// out of the short waits in open().
beforeAll(() => routes.TestResultShow!.load(), 60_000)
beforeEach(() => {
  const Project = { ...initialJob.Project, Name: place.project }
  setCurrentProfile({ ...initialJob, ProfileName: place.job, Project })
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
})

/**
 * The screen takes the result from the store, so the dispatch has to come before the navigation;
 * the parameters carry only extras such as a file name or another job. The waits give the lazily
 * loaded screens time to appear.
 */
async function open(record: object, params?: Routes['TestResultShow']): Promise<void> {
  store.dispatch({ type: 'SET_TEST_RESULTS_DATA', payload: record as AnyTestResult })
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(100)
  act(() => navigationRef.navigate('TestResultShow', params))
  await wait(100)
}

/**
 * Results are made in sequence, so number 4 is had by making five and taking the last.
 */
const make = async (kind: ResultKind, index = 0): Promise<AnyTestResult> =>
  (await makeResults({ ...place, kinds: [kind], count: index + 1 }))[index]!

/**
 * Joined into one string, so that a missing, added or moved tab shows up in a single comparison.
 */
const tabs = () =>
  screen
    .getAllByTestId(/^ResultTab/)
    .map(tab => tab.textContent)
    .join(' ')
const openTab = (name: string) => fireEvent.click(screen.getByRole('tab', { name }))
/**
 * Limited to the main element, which keeps the project, job and label lines of the header out of
 * the list.
 */
const summary = () =>
  [...document.querySelectorAll('main dd')].map(({ textContent }) => textContent)
const cells = () => [...document.querySelectorAll('td')].map(({ textContent }) => textContent)

const link = ['0.80', '0.40', '40.00', '199.20']
/** The first cell of the table is empty. */
const loss = (...short: string[]) => ['', ...short]

// The first of each kind is a good one, the fifth is bad.
test.each<[ResultKind, number, string, string, string[], string[]?]>([
  ['loop', 0, 'Pass', 'Summary Loss Network', link, loss('Pass', 'Pass', '0.32', '0.32')],
  ['singleLoop', 0, 'Pass', 'Summary Loss Network', link, loss('Pass', '0.32', '1.12', '0.80')],
  ['dualEnded', 0, 'Pass', 'Summary Loss Network', link, loss('Pass', 'Pass', '0.54', '0.74')],
  [
    'bothDirections',
    4,
    'Fail*',
    'Summary Loss Network',
    ['-0.05', '0.40', '188.00', '936.24'],
    loss('Pass', 'Fail*', 'Pass*', 'Pass', '1.41', '1.61', '1.51', '1.31'),
  ],
  ['simplex', 2, 'Pass*', 'Summary Loss Network', ['0.05', '0.40', '114.00', '567.72']],
  ['cord', 4, 'Fail', 'Summary Loss', ['-0.01', '0.06', '188.00', '936.24']],
  ['copper', 0, 'Pass', 'Summary Detail', ['62', '11.6', 'T568A'], ['62', '120', 'Pass']],
  [
    'copper',
    4,
    'Fail',
    'Summary Detail',
    ['-', '-', 'T568A'],
    ['31', '120', 'Pass', '-', '120', '-'],
  ],
  ['poe', 0, 'Info', 'Summary', ['4', '3', '53.4', '30 W', '12-36']],
  [
    'mpo',
    4,
    'Fail*',
    'Summary Loss Length Network',
    ['Polarity A', '-0.05', '-0.05', '188.00', '937.74', '1.50'],
    ['Fail*', 'Fail*', '1.74', '1.74', '1.69', '1.69', '-0.05', '-0.05'],
  ],
])(
  'a stored result of the kind %s, number %i',
  async (kind, index, verdict, names, values, details) => {
    await open(await make(kind, index))
    expect(textOf('TestVerdict')).toBe(verdict)
    // The labels count from one: index 4 is "A-0005".
    expect(textOf('TestLabel')).toBe(`A-000${index + 1}`)
    expect(tabs()).toBe(names)
    expect(summary()).toEqual(values)
    if (!details) return
    openTab(kind === 'copper' ? 'Detail' : 'Loss')
    // Only as many cells as the case lists are compared, so a longer table may go on after them.
    expect(cells().slice(0, details.length)).toEqual(details)
  },
)

test.each<[ResultKind, object | undefined]>([
  ['loop', new SetRefrenceModel()],
  ['mpo', []],
  ['copper', undefined],
])('a verdict without a reference says so: %s', async (kind, empty) => {
  // An empty reference is an empty model for a loop but an empty array for MPO. Copper has no such
  // note, so its expected value stays undefined both times.
  const result = await make(kind)
  const note = () => screen.queryByTestId('NoReference')?.textContent
  await open(result)
  expect(note()).toBeUndefined()
  // The first screen has to go before the second is opened, or the queries would find both.
  cleanup()
  await open(empty ? { ...result, SetRefDetail: empty } : result)
  expect(note()).toBe(empty && 'No reference')
})

const networks = () => screen.queryAllByTestId('network-list-item').map(item => item.textContent)

test('a link carries what its test has found; only a result that says nothing is judged now', async () => {
  // The three states of Networks differ: a filled list is shown in its own order without repeats,
  // an empty one means that the link carries nothing, and undefined has the networks worked out
  // from the limits. For an unchanged result the last must agree with what was stored.
  const result = await make('loop')
  const show = async (Networks: string[] | undefined) => {
    await open({ ...result, Networks })
    openTab('Network')
    const shown = networks()
    cleanup()
    return shown
  }
  expect(await show(['B', 'A', 'B'])).toEqual(['B', 'A'])
  expect(await show([])).toEqual([])
  expect(await show(undefined)).toEqual((result as TestResultModel).Networks)
  // Guards the comparison above, which would also hold if both lists were empty.
  expect(await show(undefined)).toContain('10GBASE-SR')
})

test.each<[string, ResultKind, object]>([
  ['that loses too much', 'loop', { Networks: [] }],
  // Older versions looked only at its losses.
  ['whose fibers are in wrong places', 'mpo', { PortMapTestStatus: 'Fail' }],
])('that a link %s carries nothing is said', async (_, kind, changes) => {
  // The MPO record is otherwise a good one, so its wrong port map alone has to empty the list.
  await open({ ...(await make(kind)), ...changes })
  openTab('Network')
  expect(textOf('FiberNetwork')).toContain('Networks Supported: none')
})

/** The record without each of its members in turn, and without each of those of its job. */
function* damaged(record: AnyTestResult): Generator<[lost: string, AnyTestResult]> {
  // Members are set to null one at a time rather than removed, so a default in a destructuring
  // pattern, which fills in only for undefined, does not help the code under test.
  const { ProjectProfileDetail: job } = record
  for (const key of Object.keys(record)) yield [key, { ...record, [key]: null }]
  for (const key of Object.keys(job)) {
    yield [`job ${key}`, { ...record, ProjectProfileDetail: { ...job, [key]: null } }]
  }
}

const eachView: ResultKind[] = ['bothDirections', 'copper', 'poe', 'mpo']

test.each(eachView)('a damaged result of the kind %s is shown as far as it goes', async kind => {
  const record = await make(kind)
  await open(record)
  const unreadable: string[] = []
  for (const [lost, payload] of damaged(record)) {
    // The screen stays open while the record in the store is swapped, so each damaged record has
    // to survive a fresh render in place.
    act(() => void store.dispatch({ type: 'SET_TEST_RESULTS_DATA', payload }))
    // The tabs are looked up anew for each record, since the loss of a member may change which
    // ones there are.
    for (const tab of screen.getAllByRole('tab')) {
      fireEvent.click(tab)
      // Collected rather than asserted at once, so that a failure names all the members whose loss
      // lets a raw value through. A member is listed once for each tab that shows one.
      if (/NaN|undefined|null|Infinity/.test(document.body.textContent)) unreadable.push(lost)
    }
    expect(textOf('TestVerdict')).not.toBe('')
  }
  expect(unreadable).toEqual([])
})

test('the end faces that were looked at stand beside the result, and alone when there is none', async () => {
  // B-0001 has end faces but no result, because only one result is made.
  const [result] = await storeNewResults({
    ...place,
    kinds: ['loop'],
    count: 1,
    inspected: ['A-0001', 'B-0001'],
  })
  const files = await phone.files.list(folder)
  const name = files.find(file => file.name.startsWith('FI1'))!.name
  // The parameter is the file name without its extension.
  const testResultFileName = name.replace('.json', '')
  await open(result!, { testResultFileName })
  expect(tabs()).toBe('Summary Loss Network Inspection')
  openTab('Inspection')
  const faces = textOf('FiberInspectionResult')
  expect(faces).toContain('Fiber 1End 1Fiber 1End 2')
  expect(textOf('InspectionVerdict')).toBe('Pass')
  cleanup()

  // What the store holds is another result.
  await open(result!, { inspectionOnly: true, inspectionLabel: 'B-0001', inspectionStatus: 'Fail' })
  expect([textOf('TestLabel'), textOf('TestVerdict'), tabs()]).toEqual([
    'B-0001',
    'Fail',
    'Inspection',
  ])
  // The label B-0001 has to lead to its own record without a file name; both inspections read the
  // same.
  expect(textOf('FiberInspectionResult')).toBe(faces)
  cleanup()

  const text = await phone.files.readText(`${folder}/${name}`)
  // One quoted word in place of another keeps the JSON well formed, yet the altered file must give
  // the notice and not its end faces.
  await phone.files.write(`${folder}/${name}`, text.replace('"Scratches"', '"Dust"'))
  await open(result!, { testResultFileName })
  openTab('Inspection')
  expect(textOf('Notice')).toBe('The fiber inspection data could not be read.')
})

test('end faces that were looked at before an MPO cable was tested are found in its result', async () => {
  // A count of 0 stores the end faces alone; the cable of the same label, A-0001, follows in a
  // second step.
  await storeNewResults({ ...place, count: 0, inspected: ['A-0001'] })
  const [result] = await storeNewResults({ ...place, kinds: ['mpo'], count: 1 })
  const [file] = await phone.files.list(folder)
  await open(result!, { testResultFileName: file!.name.replace('.json', '') })
  expect(tabs()).toBe('Summary Loss Length Network Inspection')
  openTab('Inspection')
  expect(textOf('FiberInspectionResult')).toContain('Fiber 1End 1')
})

test('the result stays in the job of its list, whichever is the current one', async () => {
  const Project = { ...initialJob.Project, Name: 'Harbour' }
  // The current job and the job in the record are both Tower and Riser, so Harbour and Cellar can
  // only come from the parameter.
  await open(await make('loop'), { job: { ...initialJob, ProfileName: 'Cellar', Project } })
  expect([textOf('TestProject'), textOf('TestJob')]).toEqual(['Harbour', 'Cellar'])
})
