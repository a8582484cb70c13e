/*
 * Checks which states of the shop count as an available update, and that starting one rejects
 * unless the shop reports OK. Mocks stand in for the phone's plugins.
 */
import {
  type AppUpdate,
  AppUpdateAvailability,
  AppUpdateResultCode,
} from '@capawesome/capacitor-app-update'
import { expect, test, vi } from 'vitest'
import { describePhone } from './deviceInfo'

/**
 * Vitest lifts vi.mock above the imports, so the object that its factory uses must be hoisted as
 * well.
 */
const shop = vi.hoisted(() => ({ getAppUpdateInfo: vi.fn(), performImmediateUpdate: vi.fn() }))
// The real enums are kept, because the table below and the code under test both compare with them.
vi.mock('@capawesome/capacitor-app-update', async original => ({
  ...(await original<{ AppUpdate: typeof AppUpdate }>()),
  AppUpdate: shop,
}))
vi.mock('@capacitor/app', () => ({ App: { getInfo: async () => ({ id: 'app', build: '7' }) } }))
vi.mock('@capacitor/device', () => ({
  Device: {
    getInfo: async () => ({ platform: 'android' }),
    getId: async () => ({}),
    getLanguageTag: async () => ({}),
  },
}))

const { UPDATE_AVAILABLE, UPDATE_IN_PROGRESS, UPDATE_NOT_AVAILABLE } = AppUpdateAvailability

// The last column is the expected answer. An update in progress gives false even though an
// immediate one is allowed, because only UPDATE_AVAILABLE counts.
test.each([
  ['a newer version', UPDATE_AVAILABLE, true, true],
  ['one that was cut off', UPDATE_IN_PROGRESS, true, false],
  ['one that may not be installed at once', UPDATE_AVAILABLE, false, false],
  ['none', UPDATE_NOT_AVAILABLE, false, false],
])('a shop that has %s', async (_, updateAvailability, immediateUpdateAllowed, isAvailable) => {
  shop.getAppUpdateInfo.mockResolvedValue({ updateAvailability, immediateUpdateAllowed })
  const phone = await describePhone()
  expect(await phone.isUpdateAvailable()).toBe(isAvailable)
})

test('an update that its user declines is told from one that begins', async () => {
  const { startUpdate } = await describePhone()
  shop.performImmediateUpdate.mockResolvedValueOnce({ code: AppUpdateResultCode.OK })
  await startUpdate()
  shop.performImmediateUpdate.mockResolvedValueOnce({ code: AppUpdateResultCode.CANCELED })
  await expect(startUpdate()).rejects.toThrow('not begun')
})
