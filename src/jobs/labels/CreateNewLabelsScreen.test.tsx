// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { LabelSchemeType, ProfileType } from '../../core/constants'
import { setCurrentProfile } from '../../core/currentProfile'
import { strings } from '../../i18n/strings'
import { copyTemplateJob } from '../../projects/templateJobs'
import { navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import CreateNewLabelsScreen from './CreateNewLabelsScreen'

setUpPhone()

beforeEach(async () => {
  // The job is set before the screen is shown, because the screen takes its values from the
  // current job. A new copy for each test keeps one test's changes from the next.
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  const routes = {
    ProfileDetailsScreen: { load: async () => ({ default: () => null }) },
    CreateNewLabels: { load: async () => ({ default: CreateNewLabelsScreen }) },
  }
  show(<StackView routes={routes} initialRouteName="ProfileDetailsScreen" />)
  act(() => navigationRef.navigate('CreateNewLabels'))
  await wait(10)
})

const type = (field: string, value: string) =>
  fireEvent.change(screen.getByTestId(field), { target: { value } })

test('a range is printed as it is typed, and one that is none says why', async () => {
  // This end does not fit the start A-0001, so there are no labels to print and the press brings
  // up the reason instead of the list.
  type('end', 'Rack-3')
  press('PrintScheme')
  expect(textOf('PopupModal')).toContain(strings.LABLESCHEME.STARTENDFORMATMATCHVALIDATION)
  press('errOkBtn')
  type('end', 'A-0002')
  // The text runs the last label, A-0002, and the number of labels, 2, together.
  expect(textOf('LabelPreview')).toBe('A-0001 … A-00022')
  press('PrintScheme')
  await wait(10)
  const labels = screen.getAllByTestId('LabelRow').map(({ textContent }) => textContent)
  expect(labels).toEqual(['A-0001', 'A-0002'])
})

test('a file that is refused leaves the list that was imported before', async () => {
  press(LabelSchemeType.IMPORTLABEL)
  // The first file is accepted. The second is refused as a whole for its line C$&2, so not even C
  // 1 gets into the list.
  for (const content of ['B 1\nB 2', 'C 1\nC$&2']) {
    phone.filePicker.file = new File([content], 'Hall.csv')
    press('SelectLabelFile')
    // Confirms the hint about the format, which opens the file picker. The popup with the refusal
    // has a button of the same id, pressed further down.
    press('errOkBtn')
    await wait(10)
  }
  expect(textOf('PopupModal')).toContain(strings.home_Autotest.ALERTVALIDCABLE)
  press('errOkBtn')
  expect(textOf('ImportedLabels')).toBe('B 1B 2')
})
