// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { CurrentProfile } from '../../core/currentProfile'
import { ToastService } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { pathOfJob } from '../../repositories/jobFiles'
import { writeLabels } from '../../repositories/labelFiles'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import CameraCaptureScreen from './CameraCaptureScreen'

setUpPhone()

const told = vi.fn()
const returnScreen = 'Home_AutoTest'

beforeEach(async () => {
  // The mock is shared by the tests, and the first message is read from calls[0], so calls left
  // from an earlier test would be taken for this one's.
  told.mockClear()
  ToastService.setToastRef(told)
  // Stored under the path of the current job, which is where the screen looks for the labels to
  // match.
  await writeLabels(pathOfJob(CurrentProfile), ['A-0001', 'A-0002'])
})

/**
 * Opens the camera on top of the screen it has to return to, so that popTo finds that route in the
 * stack.
 */
async function open(): Promise<void> {
  const routes = {
    [returnScreen]: { load: async () => ({ default: () => null }) },
    CameraCaptureScreen: { load: async () => ({ default: CameraCaptureScreen }) },
  }
  show(<StackView routes={routes} initialRouteName={returnScreen} />)
  act(() => navigationRef.navigate('CameraCaptureScreen', { returnScreen }))
  await wait(10)
}

async function take(): Promise<void> {
  press('TakePhoto')
  await wait(10)
}

test('what was read goes to the screen that asked, the labels of the job first', async () => {
  await open()
  // The second line has the letter O three times where the label has zeros. It comes back as the
  // label A-0002 and moves ahead of OM4, which matches no label and is kept as it was read.
  phone.textRecognition.lines = ['OM4', 'A-OOO2']
  await take()
  expect(navigationRef.getCurrentRoute()).toMatchObject({
    name: returnScreen,
    params: { scannedLabels: ['A-0002', 'OM4'] },
  })
  // Going back unmounts the screen, and the cleanup of its effect closes the camera.
  expect(phone.camera.isOpen).toBe(false)
})

test.each([
  ['nothing', [], strings.Toast.NOTEXTRECOGNIZEINVISIBLESURFACE],
  ['a failure', new Error('no letters'), strings.Toast.OCR_FAILED],
])('after %s another photo can be taken at once', async (_, lines, text) => {
  await open()
  phone.textRecognition.lines = lines
  await take()
  expect([getActiveRouteName(), told.mock.calls[0]?.[0]]).toEqual(['CameraCaptureScreen', text])
  // The same screen is used again without reopening it, which works only if the failed attempt has
  // set the state back to 'ready'.
  phone.textRecognition.lines = ['A-0001']
  await take()
  expect(getActiveRouteName()).toBe(returnScreen)
})

test('a camera that the user refuses can be asked for again', async () => {
  phone.camera.isAllowed = false
  await open()
  expect(textOf('CameraScreen')).toContain(strings.SaveAsBottomSheet.CAMERA_PERMISSION_DENIED)
  expect(screen.getByTestId<HTMLButtonElement>('TakePhoto').disabled).toBe(true)
  // The permission has to change before the press, since the press starts a new attempt to open
  // the camera.
  phone.camera.isAllowed = true
  press('OpenCameraAgain')
  await wait(10)
  press('CancelPhoto')
  await wait(10)
  expect([getActiveRouteName(), phone.camera.isOpen]).toEqual([returnScreen, false])
})
