// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { ToastService } from '../core/toastService'
import { FiberInspectionRecords } from '../repositories/inspectionRecords'
import { type InspectionRecord, inspectedEnds } from '../storage/inspectionSets'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { analyzeFrame } from './analysis/analyzeFrame'
import { rememberLimit } from './carriedLimit'
import { InspectionLiveResult } from './InspectionLiveResult'
import { Profile, SmTable, TABLE_FOR_PROFILE } from './limitChoices'
import type { LiveResultProps } from './session'

vi.mock('./analysis/analyzeFrame')

/**
 * A tuple, so that it can be spread into the repository calls as project, job and label.
 */
const place = ['Tower', 'Riser', 'A-0001'] as const
const [onSaveFailed, onRetake, onHome] = [vi.fn(), vi.fn(), vi.fn()]
const toast = vi.spyOn(ToastService, 'show')

/**
 * Zone A follows the overall verdict and zone B passes regardless. Only INFO gets a reason; for
 * the others false is spread, which adds nothing.
 */
const judged = (limit: Profile, overall: 'PASS' | 'FAIL' | 'INFO' = 'PASS'): InspectionRecord => ({
  verdict: {
    overall,
    zoneA: overall,
    zoneB: 'PASS',
    ...(overall === 'INFO' && { infoReason: 'Dark' }),
  },
  standard: { table: TABLE_FOR_PROFILE[limit] },
})

setUpPhone()
beforeEach(() => {
  vi.clearAllMocks()
  toast.mockReturnValue()
  vi.mocked(analyzeFrame).mockImplementation(async (_, { forcedProfile } = {}) => ({
    record: judged(forcedProfile as Profile, forcedProfile === Profile.SM_APC ? 'FAIL' : 'PASS'),
    advisory: 'Close to the limit',
  }))
})

/**
 * Mounts the view for fiber 1, end 1, where changes can replace any prop. The wait lets the work
 * that the view starts on mount settle before a test looks at the screen.
 */
async function open(record: InspectionRecord, changes: Partial<LiveResultProps> = {}) {
  const [project, job, label] = place
  const inspected = { project, job, label, fiberNo: 1, fiberEnd: 1, smTable: SmTable.A2_RL26 }
  const answers = { onSaveFailed, onRetake, onHome }
  const props = { ...inspected, ...answers, frameBase64: 'AAAA', record, ...changes }
  show(<InspectionLiveResult {...props} />)
  await wait(10)
}
/**
 * Pauses after each press, since a later button may only appear through an earlier one.
 */
const tap = async (...buttons: string[]) => {
  for (const button of buttons) {
    press(button)
    await wait(10)
  }
}
/**
 * The row is found by its exact text, so a misspelt name throws here. The longer wait leaves time
 * for the sheet and the new verdict.
 */
const chooseLimit = async (name: string) => {
  await tap('InspectionLimit')
  screen
    .getAllByTestId('LimitChoice')
    .find(row => row.textContent === name)!
    .click()
  await wait(300)
}
/**
 * The limit is undefined where its row is missing, as it is for INFO.
 */
const seen = () => [
  textOf('InspectionVerdict'),
  screen.queryByTestId('InspectionLimit')?.textContent,
]
const canSave = () => !screen.getByTestId<HTMLButtonElement>('InspectionSave').disabled
/**
 * Reads the repository and not the screen. Keys look like Data_1_2 for fiber 1, end 2; the job
 * entry is no end face, and without any records the list is empty.
 */
const saved = async () => {
  const found = await FiberInspectionRecords.readStandaloneInspection(...place)
  return Object.keys(found?.records ?? {}).filter(key => key !== 'job')
}

test('another limit judges the same picture', async () => {
  await open(judged(Profile.SM_PC_26))
  expect(seen()).toEqual(['PASS', 'SM-PC (RL ≥ 26 dB)'])
  await chooseLimit('SM-APC')
  expect([...seen(), textOf('InspectionAdvisory')]).toEqual([
    'FAIL',
    'SM-APC',
    'Close to the limit',
  ])
  // Choosing the limit already in force must not analyse again, so the count stays at one.
  await chooseLimit('SM-APC')
  expect(analyzeFrame).toHaveBeenCalledOnce()
})

// The record itself is judged by SM_PC_26. A remembered SM_APC replaces that in a single-mode job,
// a remembered MULTIMODE does not.
test.each([
  ['a single-mode job keeps the limit of the day', 'SINGLEMODE', Profile.SM_APC, 'SM-APC'],
  ['it does not take one for other fibers', 'SINGLEMODE', Profile.MULTIMODE, 'SM-PC (RL ≥ 26 dB)'],
] as const)('%s', async (_, jobType, limit, name) => {
  // Has to be remembered before the view is mounted, because the view asks for it only then.
  await rememberLimit(limit)
  await open(judged(Profile.SM_PC_26), { jobType })
  expect(seen()[1]).toBe(name)
})

test('a picture without a verdict says why, and is not saved', async () => {
  // Both a reason and an advisory are given, and the reason must win.
  await open(judged(Profile.SM_PC_26, 'INFO'), { advisory: 'Dirt beside it' })
  expect([...seen(), textOf('InspectionAdvisory')]).toEqual(['INFO', undefined, 'Dark'])
  await tap('InspectionSave')
  expect(toast.mock.lastCall?.[0]).toContain('Info result are not allowed to save')
  expect(screen.queryByTestId('PopupModal')).toBeNull()
})

describe('saving', () => {
  test('asks which end face it is, and warns where one would be replaced', async () => {
    const { saveInspectionRecord } = FiberInspectionRecords
    // Takes fiber 1, end 2 in advance, so that one of the ends is occupied.
    await saveInspectionRecord(...place, judged(Profile.SM_PC_26), { fiberEnd: 2 })
    await open(judged(Profile.SM_PC_26))
    const warning = () => screen.queryByTestId('OverwriteWarning')?.textContent
    await tap('InspectionSave')
    expect(warning()).toBeUndefined()
    await tap('SaveEnd2')
    expect(warning()).toContain('Fiber 1 / End 2 already exists')
    await tap('SaveFiber2')
    expect(warning()).toBeUndefined()
    // Cancelling forgets the choice: the dialog opens again at the free end 1, so end 2 must be
    // chosen once more to see the warning.
    await tap('errCancelBtn', 'InspectionSave', 'SaveEnd2')
    expect(warning()).toBeDefined()
    await tap('errCancelBtn')
    // Only the record made in advance is there, as both dialogs were cancelled.
    expect(await saved()).toEqual(['Data_1_2'])
  })

  test('proposes the first end without a record, until all have one', async () => {
    await open(judged(Profile.SM_PC_26))
    // Reads the checked button of each of the two groups and cancels, so that asking leaves no
    // record behind.
    const propose = async () => {
      await tap('InspectionSave')
      const chosen = screen.getAllByRole('radio', { checked: true })
      await tap('errCancelBtn')
      return chosen.map(({ textContent }) => textContent).join(', ')
    }
    // Asked once before any record exists and again after each save, which gives five answers for
    // four ends. The last one falls back to the first end.
    const proposed = [await propose()]
    for (const [fiberNo, fiberEnd] of inspectedEnds) {
      const { saveInspectionRecord } = FiberInspectionRecords
      await saveInspectionRecord(...place, judged(Profile.SM_PC_26), { fiberNo, fiberEnd })
      proposed.push(await propose())
    }
    expect(proposed).toEqual([
      'Fiber 1, End 1',
      'Fiber 1, End 2',
      'Fiber 2, End 1',
      'Fiber 2, End 2',
      'Fiber 1, End 1',
    ])
  })

  test('happens once, however often it is tapped', async () => {
    await open(judged(Profile.SM_PC_26))
    const save = vi.spyOn(FiberInspectionRecords, 'saveInspectionRecord')
    // Pressed again without a pause, so the second request comes while the first is still under
    // way.
    press('InspectionSave')
    await tap('InspectionSave', 'SaveFiber2')
    // Held in a variable, so that the second click does not depend on the dialog still being
    // found.
    const button = screen.getByTestId('errOkBtn')
    button.click()
    button.click()
    // Going back must do nothing during the save, yet work again once it is done.
    press('BackBtnClick')
    expect(onRetake).not.toHaveBeenCalled()
    await wait(100)
    expect([save.mock.calls.length, await saved(), canSave()]).toEqual([1, ['Data_2_1'], false])
    expect(textOf('InspectionSaved')).toBe('Saved')
    expect(screen.getByTestId('InspectionLimit').tagName).toBe('SPAN')
    await tap('BackBtnClick')
    expect(onRetake).toHaveBeenCalledOnce()
  })

  test('is asked about once, and not while the record is judged anew', async () => {
    // Holds back the answer about occupied ends, so that the test can give it at a chosen moment.
    let answer: (ends: []) => void = () => {}
    const look = vi.spyOn(FiberInspectionRecords, 'occupiedRecordSlots')
    look.mockImplementation(() => new Promise(resolve => (answer = resolve)))
    await open(judged(Profile.SM_PC_26))
    await tap('InspectionSave', 'InspectionSave')
    expect(look).toHaveBeenCalledOnce()
    // This analysis never ends, so the view is still judging when the answer arrives. The late
    // answer must not open the dialog.
    vi.mocked(analyzeFrame).mockReturnValueOnce(new Promise(() => {}))
    await chooseLimit('SM-APC')
    answer([])
    await wait(10)
    expect(screen.queryByTestId('PopupModal')).toBeNull()
    // clearAllMocks forgets calls but keeps implementations, so this one has to be undone by hand.
    look.mockRestore()
  })

  test('that fails keeps the end face on the screen, and can be tried again', async () => {
    // Fails in the file layer below the repository, so the real saving code runs up to the write.
    const write = vi.spyOn(phone.files, 'apply').mockRejectedValue(new Error('disk full'))
    await open(judged(Profile.SM_PC_26))
    await tap('InspectionSave', 'errOkBtn')
    await wait(100)
    expect([onSaveFailed.mock.calls.length, canSave(), await saved()]).toEqual([1, true, []])
    write.mockRestore()
    // The same view is used again without a retake, which shows that the record survived the
    // failure.
    await tap('InspectionSave', 'errOkBtn')
    await wait(100)
    expect(await saved()).toEqual(['Data_1_1'])
  })
})
