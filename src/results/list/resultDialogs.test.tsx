// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ActionFileType, Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { ToastService } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { StorageManager } from '../../storage/storageManager'
import { phone, press, setUpPhone, show, textOf, until, wait } from '../../ui/testFrame'
import { ChangeOperatorDialog } from './ChangeOperatorDialog'
import { DeleteResultsDialog } from './DeleteResultsDialog'
import { RenameResultDialog } from './RenameResultDialog'

setUpPhone()

const job = { ProjectName: 'Tower', ProfileName: 'Riser' }
const ends = { onClose: vi.fn(), onResume: vi.fn() }
const toast = vi.spyOn(ToastService, 'show').mockImplementation(() => {})

const list = () => TestResultRepo.getTestResultDataByProjectAndProfile('Tower', 'Riser')
const labels = async () => (await list()).map(({ LabelName }) => LabelName)
const operators = async () =>
  (await TestResultRepo.getAllTestResultDataByProjectAndProfile('Tower', 'Riser')).map(
    result => result.ProjectProfileDetail.Operator,
  )

beforeEach(async () => {
  vi.clearAllMocks()
  setCurrentUser({ isLocal: true })
  for (const Id of ['A', 'B']) {
    const ID = `F1$&${Id}$&Pass$&3$&5$&1000`
    const result = { ID, Id, ProjectProfileDetail: CurrentProfile }
    await new StorageManager().writeFile(result, ActionFileType.TESTRESULT, job)
  }
})

const field = () => screen.getByTestId<HTMLInputElement>('renameTxt')

async function answer(text: string): Promise<void> {
  fireEvent.change(field(), { target: { value: text } })
  press('renameOKBtn')
  await wait(100)
}

test('a result gets no label that it cannot have, and keeps what was typed', async () => {
  show(<RenameResultDialog job={job} results={await list()} {...ends} />)
  expect(field().value).toBe('A')
  for (const [label, fault] of [
    ['   ', 'Test result name can not be empty'],
    ['A$&B', strings.home_Autotest.ALERTVALIDCABLE],
    ['A'.repeat(200), 'too long'],
  ] as const) {
    await answer(label)
    expect(textOf('popupErrMsg')).toContain(fault)
  }
  await answer('B')
  expect(textOf('PopupModal')).toContain('File Already Exists.')
  press('errOkBtn')
  expect(field().value).toBe('B')
  expect([await labels(), ends.onClose.mock.calls]).toEqual([['A', 'B'], []])
  await answer('C')
  expect([await labels(), ends.onClose.mock.calls]).toEqual([['B', 'C'], [[true]]])
  expect(toast).toHaveBeenCalledWith('Test result renamed successfully.', 'success', 2000)
})

test('the back button takes the question back', async () => {
  show(<RenameResultDialog job={job} results={await list()} {...ends} />)
  act(() => void phone.lifecycle.pressBack())
  press('renameCancelButton')
  expect(ends.onResume).toHaveBeenCalledTimes(2)
})

test('several results get an operator, whose name is offered for the next ones', async () => {
  const results = await list()
  const redraw = show(<ChangeOperatorDialog job={job} results={results} {...ends} />)
  expect(field().value).toBe('')
  await answer(' ')
  expect(textOf('popupErrMsg')).toBe('Please Enter Operator Name.')
  await answer(' Bob ')
  expect([await operators(), ends.onClose.mock.calls]).toEqual([['Bob', 'Bob'], [[true]]])
  expect(toast).toHaveBeenLastCalledWith('Operator Changed Successfully.', 'success', 2000)

  const gone = { ...results[0]!, LabelName: 'Gone' }
  redraw(<ChangeOperatorDialog key="next" job={job} results={[gone, results[1]!]} {...ends} />)
  expect(field().value).toBe('Bob')
  await answer('Cid')
  expect([await operators(), ends.onResume.mock.calls]).toEqual([['Bob', 'Cid'], [[]]])
  expect(toast).toHaveBeenLastCalledWith(expect.stringContaining('error'), 'error', 2000)
})

test('results go to the recycle bin when the user says so, and a user who cannot is told', async () => {
  const results = await list()
  const redraw = show(<DeleteResultsDialog job={job} results={results.slice(1)} {...ends} />)
  expect(textOf('PopupModal')).toContain('Do you want to delete 1 test result(s)?')
  press('errCancelBtn')
  expect([await labels(), ends.onClose.mock.calls]).toEqual([['A', 'B'], [[false]]])
  press('errOkBtn')
  await wait(100)
  expect([await labels(), ends.onClose.mock.lastCall]).toEqual([['A'], [true]])
  const bin = 'Marvex/RecycleBin/Tower/Riser/TestResults'
  expect(await phone.files.list(bin)).toHaveLength(1)

  ends.onClose.mockClear()
  redraw(<DeleteResultsDialog key="next" job={job} results={results} {...ends} />)
  press('errOkBtn')
  await wait(100)
  expect(textOf('PopupModal')).toContain('Something went wrong')
  press('errOkBtn')
  expect([await labels(), ends.onClose.mock.calls]).toEqual([[], [[true]]])
})

test('a manager hears which results of his colleagues go from his phone only', async () => {
  const sharedfodlerurl = 'folder'
  setCurrentUser({ isLocal: false, Email: 'ann@org', role: Role.MANAGER, sharedfodlerurl })
  for (const Id of ['C', 'D', 'E', 'F', 'G', 'H']) {
    const ID = `F1$&${Id}$&Pass$&3$&5$&1000`
    const OperatorDetails = { userName: 'Bob', email: Id === 'D' ? 'ann@org' : 'bob@org' }
    const ProjectProfileDetail = { ...CurrentProfile, OperatorDetails }
    // One has never reached the cloud.
    const result = { ID, Id, IsLocal: Id === 'E', ProjectProfileDetail }
    await new StorageManager().writeFile(result, ActionFileType.TESTRESULT, job)
  }
  show(<DeleteResultsDialog job={job} results={await list()} {...ends} />)
  await until(() => expect(textOf('PopupModal')).toContain('Your colleagues keep: C, F, G, …'))
})
