// @vitest-environment happy-dom
import { fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { FiberDeviceType } from '../../core/constants'
import { ToastService } from '../../core/toastService'
import type { DocumentStore } from '../../platform/documentStore'
import { forgetTester } from '../../tester/forgetTester'
import { connectCalibrated } from '../../testing/setReference/setReferenceFixture'
import { navigationRef } from '../../ui/navigation'
import { type RouteTable, StackView } from '../../ui/StackView'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import CalibrationOptionsScreen from './CalibrationOptionsScreen'
import CertificateDetailsScreen from './CertificateDetailsScreen'
import { setCertificateDocuments } from './cloudDocuments'

/**
 * Each record is a form that the cloud may hold: no record at all, an empty PIN, a PIN stored as a
 * number, and a complete one. "Numbers" stands before "Fjord" and has the same digits, so the
 * typed text must be compared strictly to reach the right company.
 */
const companies = {
  Damaged: null,
  Open: { qualityCompanyName: 'Open', pin: '' },
  Numbers: { qualityCompanyName: 'Numbers', pin: 4711 },
  Fjord: {
    qualityCompanyName: 'Fjord Labs',
    pin: '4711',
    qualityManagerName: 'K. Berg',
    testEquipmentDetails: [{ no: 3, model: 'PM1', serialNumber: 37356 }, { model: 'PM2' }],
  },
}

const merge = vi.fn<DocumentStore['merge']>()
const toast = vi.fn()
/**
 * Stands in for screens of which only the route name matters here.
 */
const blank = { load: async () => ({ default: () => null }) }
const screens: RouteTable = {
  NewHomeScreen: blank,
  CalibrationScreen: blank,
  CalibrationOptionsScreen: { load: async () => ({ default: CalibrationOptionsScreen }) },
  CertificateDetailsScreen: { load: async () => ({ default: CertificateDetailsScreen }) },
}
const route = () => navigationRef.getCurrentRoute()

setUpPhone()
beforeEach(() => {
  connectCalibrated(FiberDeviceType.MM)
  merge.mockReset().mockResolvedValue()
  toast.mockReset()
  ToastService.setToastRef(toast)
  // The companies can be read, but no tester is found, so these tests get no reference from the
  // cloud.
  setCertificateDocuments({
    read: async () => companies,
    find: async () => undefined,
    merge,
  })
})

async function open() {
  show(<StackView routes={screens} initialRouteName="CalibrationOptionsScreen" />)
  await wait(0)
}
/**
 * Opens the dialog only if it is not open yet. After a wrong code it stays open, and the next one
 * is typed into the same field.
 */
async function enterCode(value: string) {
  if (!screen.queryByTestId('generalOkBtn')) press('OpenCalibration')
  fireEvent.change(screen.getByTestId('generalModalTextInput1'), { target: { value } })
  press('generalOkBtn')
  await wait(0)
}
const type = (field: string, value: string) =>
  fireEvent.change(screen.getByTestId(field), { target: { value } })

test('the code of the calibration opens it, without a network and with blanks around it', async () => {
  // Reading is refused, which shows that this code is compared without the cloud.
  setCertificateDocuments({ read: () => Promise.reject(), find: vi.fn(), merge })
  await open()
  await enterCode(' 2958 ')
  expect(route()).toMatchObject({
    name: 'CalibrationScreen',
    params: { isPreProductionEnable: false },
  })
})

test('no code opens a company that has none, and a wrong one can be mended', async () => {
  await open()
  // Empty and blank codes must not match the company with an empty PIN. "null" and "undefined"
  // would match if a missing PIN were turned into text before the comparison, and "1234" is simply
  // unknown.
  for (const code of ['', '  ', '1234', 'null', 'undefined']) {
    await enterCode(code)
    expect(textOf('popupErrMsg')).toBe('Please enter the correct password')
  }
  // Typing alone takes the message away, before the code is sent again.
  type('generalModalTextInput1', '4')
  expect(screen.queryByTestId('popupErrMsg')).toBeNull()
  await enterCode('4711')
  expect(screen.getByRole('heading', { name: 'Fjord Labs' })).toBeTruthy()
})

test('a code that cannot be looked up stays typed', async () => {
  setCertificateDocuments({ read: () => Promise.reject(new Error()), find: vi.fn(), merge })
  await open()
  await enterCode('4711')
  // A failed lookup says nothing about the code, so there is a toast about the connection and no
  // message about a wrong password.
  expect(toast.mock.lastCall?.[0]).toContain('enable internet connection')
  expect(screen.queryByTestId('popupErrMsg')).toBeNull()
  expect(screen.getByTestId<HTMLInputElement>('generalModalTextInput1').value).toBe('4711')
})

test('without a tester there is nothing to print, but a way to one', async () => {
  await open()
  expect(screen.getByTestId<HTMLButtonElement>('PrintCertificate').disabled).toBe(false)
  // The tester goes while the screen is open, so the button has to follow the change without a new
  // visit.
  forgetTester()
  await wait(0)
  expect(screen.getByTestId<HTMLButtonElement>('PrintCertificate').disabled).toBe(true)
  expect(screen.getByTestId('NoTester')).toBeTruthy()
})

test('a company changes its details and keeps all else', async () => {
  await open()
  await enterCode('4711')
  press('SaveButton')
  await wait(0)
  // The first row of equipment has a model and a serial number, so the two empty fields are the
  // equipment and the manufacturer.
  expect(screen.getAllByText('This field is required')).toHaveLength(2)
  expect(toast.mock.lastCall).toEqual(['Please fill all the fields', 'warning', 3000, 'bottom'])
  type('testEquipment', ' Power Meter ')
  // Filling a field clears its own fault and leaves the other one standing.
  expect(screen.getAllByText('This field is required')).toHaveLength(1)
  type('manufacturer', 'Maker')
  // Only the first attempt fails. The screen stays with what was typed, so the second attempt
  // needs no new input.
  merge.mockRejectedValueOnce(new Error('offline'))
  press('SaveButton')
  await wait(0)
  expect(textOf('PopupModal')).toContain('Failed to update. Please try again.')
  press('errOkBtn')

  // Enter in a field saves as the button does.
  fireEvent.keyDown(screen.getByTestId('qualityManagerName'), { key: 'Enter' })
  await wait(0)
  // The serial number was a number in the cloud and comes back as text, because it went through an
  // input field. `no` has no field of its own and must survive unchanged.
  const row = { no: 3, model: 'PM1', serialNumber: '37356' }
  // The record goes back under its key with the PIN and name it had. The blanks around " Power
  // Meter " are kept, as only the check for empty fields trims.
  expect(merge).toHaveBeenLastCalledWith('appConfig', 'fiberCalibrationCertificateReport', {
    Fjord: {
      ...companies.Fjord,
      testEquipmentDetails: [{ ...row, testEquipment: ' Power Meter ', manufacturer: 'Maker' }],
    },
  })
  expect(toast.mock.lastCall?.[0]).toBe('Saved Successfully')
  expect(route()?.name).toBe('CalibrationScreen')
})
