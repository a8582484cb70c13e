// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { setCurrentDeviceInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { store } from '../../core/store'
import { phone, setUpPhone, show } from '../testFrame'
import { ComingSoonModal } from './ComingSoonModal'
import { LowBatteryComponent } from './LowBatteryComponent'

setUpPhone()

test('what is still to come is dismissed by its button and by the phone', () => {
  const dismiss = vi.fn()
  show(<ComingSoonModal onpressOK={dismiss} />)
  fireEvent.click(screen.getByRole('button'))
  phone.lifecycle.pressBack()
  expect(dismiss).toHaveBeenCalledTimes(2)
})

test.each([
  [15, undefined, [/Battery Charge is 15% in/, /Testing will be disabled/]],
  [9, undefined, [/Battery Charge is 9% in.*Testing has been disabled/]],
  [20, undefined, []],
  [undefined, undefined, []],
  [50, 0, [/Far Device is below 20%/]],
])('at %s %% and with the far flag %s the alert says what to do', (percent, far, lines) => {
  const tester = { IsConnected: percent !== undefined, BatteryPercentage: percent ?? 0 }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), tester))
  store.dispatch({ type: 'SET_SET_REFERENCE_FAR_VALUE', payload: { batteryFar_Status: far } })
  show(<LowBatteryComponent />)
  const shown = [...screen.getByRole('dialog').querySelectorAll('p')].map(line => line.textContent)
  expect(shown).toEqual(lines.map(line => expect.stringMatching(line)))
  act(() => screen.getByRole('button').click())
  expect(screen.queryByRole('dialog')).toBeNull()
})
