/*
 * Drives `ReportDialog` without drawing anything, on a platform in memory, and checks its state,
 * the documents written and what was shared or opened. A typical test stores results, makes a
 * dialog with `openDialog`, runs both CSV steps with `exportCsv` and then looks at what is left.
 * `onEnd` takes the place of closing the screen, so its calls tell whether the dialog has ended.
 * The choices and the focus flag belong to the module and outlast a test, which is why they are
 * put back before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileType } from '../../core/constants'
import { setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { fiberName, storeJob } from '../jobFixture'
import { columnsOf, toFlags } from './csvColumns'
import { choices, type ReportFormat } from './reportChoices'
import { ReportDialog } from './reportDialog'
import { type ReportSubject, toReportSource } from './reportSource'

let phone: MemoryPlatform
/**
 * Read while the module loads, before a test can change the shared choices.
 */
const firstChoices = choices.read()

beforeEach(() => {
  phone = useMemoryPlatform()
  setCurrentSettingsInfo({})
  choices.set(firstChoices)
  // The variable is declared further down with `let`. That works because this callback runs only
  // after the whole module has been evaluated.
  isFocused = true
})

const contentOf = (ProfileType: ProfileType) => [
  { profileContent: { ...CurrentProfile, ProfileType } },
]
const fiberOnly = [
  'CableAfterSwap',
  'SetReference',
  'Network',
  'PowerAndTemperature',
  'Calibration',
]

const results = { results: [], projectName: 'Tower', profileName: 'Riser' }
const projects = { projectNames: ['Tower'] }

test.each<[string, ReportSubject, ProfileType, string]>([
  [
    'fiber results',
    results,
    ProfileType.MMF,
    'CableWiseReport CableAfterSwap SetReference ProjectInfo Calibration',
  ],
  [
    'MPO results',
    results,
    ProfileType.MPOF,
    'CableWiseReport CableAfterSwap SetReference ProjectInfo Calibration',
  ],
  ['copper results', results, ProfileType.LPCU, 'CableWiseReport ProjectInfo'],
  ['PoE results', results, ProfileType.CUPOE, 'CableWiseReport ProjectInfo'],
  [
    'projects with fiber',
    projects,
    ProfileType.SMF,
    'CableWiseReport CableAfterSwap SetReference Network ProjectInfo Tester Location Battery Calibration',
  ],
])('the columns that are ticked for %s', (_, subject, type, ticked) => {
  const all = columnsOf(contentOf(type))
  const isCopper = type === ProfileType.LPCU || type === ProfileType.CUPOE
  // Filtering `fiberOnly` by what is on offer must give all five or none, so a fiber group that is
  // missing for fiber or left over for copper fails here.
  expect(fiberOnly.filter(key => all.some(other => other === key))).toEqual(
    isCopper ? [] : fiberOnly,
  )
  // No columns were ticked before, so projects start with all but `PowerAndTemperature`. Results
  // start with the usual five, of which copper is offered two.
  expect(toReportSource(subject).startColumns(all, []).join(' ')).toBe(ticked)
})

test('a report of a copper and a fiber job can have the columns of both', () => {
  const jobs = [...contentOf(ProfileType.LPCU), ...contentOf(ProfileType.MMF)]
  // One fiber job is enough for all ten groups. Nine of them have one flag and `ProjectInfo` has
  // four, which makes 13.
  expect(columnsOf(jobs)).toHaveLength(10)
  expect(Object.keys(toFlags(columnsOf(jobs)))).toHaveLength(13)
})

const onEnd = vi.fn()
let isFocused = true
/**
 * Reads the variable at each call, so a test can cover the dialog while it is in use.
 */
const dialogScreen = { isFocused: () => isFocused, close: onEnd }

async function openDialog(format: ReportFormat, wanted?: string[]): Promise<ReportDialog> {
  choices.change({ format })
  onEnd.mockClear()
  const found = await TestResultRepo.getTestResultDataByProjectAndProfile('Tower', 'Riser')
  // `?? true` counts only when no list is given: then all results are taken, while an empty list
  // takes none.
  const chosen = found.filter(({ LabelName }) => wanted?.includes(LabelName) ?? true)
  return new ReportDialog(toReportSource({ ...results, results: chosen }), dialogScreen)
}

/**
 * Names without a dot, such as the folder `Marvex`, are not counted as documents.
 */
const documents = async () =>
  (await phone.files.list('')).map(({ name }) => name).filter(name => name.includes('.'))

/**
 * `confirm` sets `columns` only if there are jobs. For an empty selection it has already gone on
 * to writing and ended with a problem, so there is no second step.
 */
async function exportCsv(dialog: ReportDialog): Promise<void> {
  await dialog.confirm()
  if (dialog.state.read().columns) await dialog.exportCsv()
}

test('a CSV report is shared, and its dialog is gone', async () => {
  await storeJob('a', 'b')
  const dialog = await openDialog('csv')
  await exportCsv(dialog)
  const [name] = await documents()
  expect(phone.share.shared).toEqual([name])
  // Two results give three lines, one more than there are results.
  expect((await phone.files.readText(name!)).split('\n')).toHaveLength(3)
  expect(onEnd).toHaveBeenCalledOnce()
})

test('a phone that never tells what became of a file does not hold up the next report', async () => {
  await storeJob('a')
  // The first share never settles; the next call reaches the platform in memory again.
  const share = vi.spyOn(phone.share, 'shareFile').mockReturnValueOnce(new Promise(() => {}))
  const first = await openDialog('csv')
  await first.confirm()
  void first.exportCsv()
  await vi.waitFor(() => expect(share).toHaveBeenCalledOnce())
  // The file is written by now and `running` is cleared, so this closes the dialog instead of
  // aborting a report.
  first.cancel()
  expect(onEnd).toHaveBeenCalledOnce()
  // The file is handed over outside `writeInTurn`, so this report need not wait for the share that
  // is still open.
  await exportCsv(await openDialog('csv'))
  expect(share).toHaveBeenCalledTimes(2)
})

test('long after the tap, the finished report waits for another one', async () => {
  await storeJob('a')
  // Where a tap is needed, the report is kept in the state and not handed over at once.
  phone.share.isTapped = false
  const dialog = await openDialog('csv')
  await exportCsv(dialog)
  expect(phone.share.shared).toEqual([])
  const { path } = dialog.state.read().finished!
  phone.share.outcome = 'failed'
  await dialog.handOver('shareFile')
  expect(dialog.state.read().problem?.text).toBe('Error in sharing file')
  dialog.goOn()
  phone.share.outcome = 'shared'
  await dialog.handOver('openFile')
  // The share that failed is noted in `shared` as well; the second try only opened the file.
  expect([phone.share.shared, phone.share.opened]).toEqual([[path], [path]])
  expect(onEnd).not.toHaveBeenCalled()
})

test('results that cannot be read are counted and named, and the others are reported', async () => {
  // The capital letters are the results that cannot be read here: `B` and `C` are named, and `a`
  // alone is reported.
  await storeJob('a', 'B', 'C')
  const dialog = await openDialog('csv')
  await exportCsv(dialog)
  const { finished } = dialog.state.read()
  expect(finished?.warning).toMatch(/corrupted\. \(2 File\)\nB\nC$/)
  expect((await phone.files.readText(finished!.path)).split('\n')).toHaveLength(2)
})

test.each<[string, string[], string]>([
  ['none is selected', [], 'No test results found to create a report.'],
  ['none can be read', ['B'], 'Something went wrong, Test result file is corrupted. (1 File)\nB'],
])('nothing is reported when %s', async (_, wanted, text) => {
  await storeJob('a', 'B')
  const dialog = await openDialog('csv', wanted)
  await exportCsv(dialog)
  expect(dialog.state.read()).toMatchObject({ isBusy: false, problem: { text } })
  expect(await documents()).toEqual([])
  // Both problems are marked `isLast`, so reading the message closes the dialog.
  dialog.goOn()
  expect(onEnd).toHaveBeenCalledOnce()
})

test('a report that cannot be written says so, and can be tried again', async () => {
  await storeJob('a')
  const dialog = await openDialog('csv')
  await dialog.confirm()
  // Set up only after `confirm`, so that the failure hits the writing of the report.
  vi.spyOn(phone.files, 'append').mockRejectedValueOnce(new Error('ENOSPC'))
  await dialog.exportCsv()
  expect(dialog.state.read()).toMatchObject({
    isBusy: false,
    progress: undefined,
    problem: { text: 'Failed to export. Please try again.' },
  })
  expect(await documents()).toEqual([])
  // This problem is not the last one: the dialog stays open with its columns, and the same export
  // can run again.
  dialog.goOn()
  await dialog.exportCsv()
  expect(await documents()).toHaveLength(1)
})

test('a second press starts nothing, and a cancelled report leaves nothing', async () => {
  await storeJob(...Array.from({ length: 40 }, (_, index) => `a${index}`))
  const dialog = await openDialog('csv')
  await dialog.confirm()
  const seen = new Set<number | undefined>()
  dialog.state.subscribe(() => {
    const { progress } = dialog.state.read()
    seen.add(progress)
    // 0 does not count as progress here, so the cancel comes with the first part written, 16 of 40
    // results.
    if (progress) dialog.cancel()
  })
  const append = vi.spyOn(phone.files, 'append')
  await Promise.all([dialog.exportCsv(), dialog.exportCsv()])
  // `undefined` is seen on becoming busy, 0 when the writing starts and 0.4 at the first step.
  // Nothing higher follows the abort, and the second press adds no value of its own.
  expect([...seen]).toEqual([undefined, 0, 16 / 40])
  expect(dialog.state.read()).toMatchObject({ isBusy: false, columns: {} })
  expect(dialog.state.read().problem).toBeUndefined()
  expect(append.mock.calls.length).toBeLessThan(3)
  expect(await documents()).toEqual([])
  expect(onEnd).not.toHaveBeenCalled()
  // The first cancel only gave up the report and left the columns; with nothing running, this one
  // ends the dialog.
  dialog.cancel()
  expect(onEnd).toHaveBeenCalledOnce()
})

test('a project report has all jobs, and names one whose record is lost', async () => {
  await storeJob('a', 'b')
  const lost = 'Marvex/Projects/Tower/Lost'
  await phone.files.write(`${lost}/jobsettings.json`, '{')
  // The job needs a stored result, since jobs without one are passed over and would not be named
  // as lost.
  await phone.files.write(`${lost}/TestResults/${fiberName('c')}.json`, '{}')
  choices.change({ format: 'csv' })
  const dialog = new ReportDialog(toReportSource(projects), dialogScreen)
  await exportCsv(dialog)
  expect(dialog.state.read().finished).toMatchObject({
    path: 'Tower_Report.csv',
    warning: expect.stringMatching(/\(1 File\)\nTower \/ Lost$/),
  })
})

test('a test that has covered the dialog is not disturbed by a finished report', async () => {
  await storeJob('a')
  const dialog = await openDialog('csv')
  await dialog.confirm()
  // Covered only after the options were confirmed: `finish` asks for the focus when the file is
  // done, not when the work starts.
  isFocused = false
  await dialog.exportCsv()
  expect(phone.share.shared).toEqual([])
  expect(dialog.state.read().finished).toBeDefined()
})

test('a report is still there after the sheet for it was closed without a choice', async () => {
  await storeJob('a')
  phone.share.outcome = 'cancelled'
  const dialog = await openDialog('csv')
  await exportCsv(dialog)
  // A cancelled share is neither a success nor a problem, so the report goes into the state and
  // can be handed over again.
  const { finished, problem } = dialog.state.read()
  expect([finished?.path, problem]).toEqual([phone.share.shared[0], undefined])
  expect(onEnd).not.toHaveBeenCalled()
})
