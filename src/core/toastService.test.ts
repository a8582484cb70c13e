/*
 * Checks that toasts reach the provider registered last, that a late clear by its predecessor
 * changes nothing, and that without a provider the text ends in a console warning. The service is
 * module-wide, so the test clears it again.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ToastService } from './toastService'

afterEach(() => vi.restoreAllMocks())

test('toasts go to the provider on screen, whatever a late one says', () => {
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const [old, next] = [vi.fn(), vi.fn()]
  ToastService.setToastRef(old)
  ToastService.setToastRef(next)
  ToastService.clearToastRef(old)
  ToastService.show('Saved')
  expect(next).toHaveBeenCalledWith('Saved', 'success', 500, 'top')
  expect(old).not.toHaveBeenCalled()

  ToastService.clearToastRef(next)
  ToastService.show('Nobody sees this')
  expect(next).toHaveBeenCalledOnce()
  expect(warning).toHaveBeenCalledWith('ToastService not initialized')
})
