// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { store } from '../core/store'
import { ToastService } from '../core/toastService'
import { CustomToastComponent } from './CustomToastComponent'
import { CustomToastProvider, useToast } from './ToastProvider'
import { setUpPhone, show, wait } from './testFrame'

setUpPhone()

const toast = () => screen.queryByTestId('toast')?.textContent ?? null
const banner = () => screen.queryByRole('alert')?.textContent ?? null

test('toasts follow each other in the order of the calls, each for its own time', async () => {
  const redraw = show(<CustomToastProvider>{null}</CustomToastProvider>)
  act(() => {
    ToastService.show('one')
    ToastService.show('two', 'error', 2000)
    ToastService.show('two')
  })
  expect(toast()).toBe('one')
  await wait(699)
  expect(toast()).toBe('one')
  await wait(1)
  expect(toast()).toBe('two')
  await wait(2199)
  const long = screen.getByTestId('toast')
  await wait(1)
  expect(toast()).toBe('two')
  expect(screen.getByTestId('toast')).not.toBe(long)
  await wait(700)
  expect(toast()).toBeNull()

  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  redraw(null)
  ToastService.show('too late')
  expect(warn).toHaveBeenCalledExactlyOnceWith('ToastService not initialized')
})

test('a toast cannot be asked for outside the provider', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const Stray = useToastNowhere
  expect(() => show(<Stray />)).toThrow('useToast must be used within CustomToastProvider')
})

function useToastNowhere() {
  useToast()
  return null
}

test('a new message in the banner gets its full time, a repeated one does not', async () => {
  const ask = (msg: string, duration?: number) =>
    act(
      () => void store.dispatch({ type: 'SHOW_TOAST', payload: { msg, type: 'error', duration } }),
    )
  show(<CustomToastComponent />)
  expect(banner()).toBeNull()
  ask('Bluetooth is off')
  await wait(3000)
  ask('Bluetooth is off')
  await wait(2299)
  expect(banner()).toBe('Bluetooth is off')
  await wait(1)
  expect(banner()).toBeNull()

  ask('first', 2)
  await wait(1900)
  ask('second', 2)
  await wait(2299)
  expect(banner()).toBe('second')
  await wait(1)
  expect([banner(), store.getState().toastInfo.visible]).toEqual([null, false])
})
