// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { ToastService } from '../core/toastService'
import { watchFiles } from '../platform/standIns/watchedFiles'
import { navigationRef } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { phone, press, setUpPhone, show, wait } from '../ui/testFrame'
import { MobileAppComponent } from './MobileAppComponent'

setUpPhone()

const toasts: string[] = []

async function askForReset(): Promise<void> {
  toasts.length = 0
  ToastService.setToastRef(text => toasts.push(text))
  const routes = {
    NewHomeScreen: { load: async () => ({ default: () => null }) },
    SettingScreen: { load: async () => ({ default: MobileAppComponent }) },
  }
  show(<StackView routes={routes} initialRouteName="SettingScreen" />)
  await wait(0)
  press('ResetApp')
}

const finish = () =>
  vi.waitFor(async () => {
    await wait(100)
    expect(screen.queryByTestId('PleaseWait')).toBeNull()
  })

test('two quick confirmations reset the app once', async () => {
  await askForReset()
  const confirm = screen.getByTestId('errOkBtn')
  confirm.click()
  confirm.click()
  await finish()
  await wait(1500)
  expect(toasts).toEqual(['App has been reset successfully. Restarting...'])
  expect(phone.lifecycle.restarts).toBe(1)
})

test('a small failure is counted, and an app that cannot restart shows its home screen alone', async () => {
  phone.keyValue.remove = key =>
    key.startsWith('@') ? Promise.reject(new Error('EIO')) : Promise.resolve()
  phone.lifecycle.restartApp = () => Promise.reject(new Error('No such service'))
  await askForReset()
  press('errOkBtn')
  await finish()
  expect(toasts).toEqual(['App reset completed with 1 error(s). Restarting...'])
  await wait(1500)
  expect(navigationRef.getRootState()?.routes.map(({ name }) => name)).toEqual(['NewHomeScreen'])
})

test('a reset that could not make the new data can be repeated', async () => {
  const { files } = phone
  phone.files = watchFiles(files, ({ name, paths }) => {
    if (name !== 'exists' && paths[0]!.includes('Users.json')) throw new Error('EIO')
  })
  await askForReset()
  press('errOkBtn')
  await finish()
  screen.getByText(/^App reset could not complete/)
  phone.files = files
  press('errOkBtn')
  await finish()
  await wait(1500)
  expect(toasts).toEqual(['App has been reset successfully. Restarting...'])
  expect(phone.lifecycle.restarts).toBe(1)
})
