// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ProfileType } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, type ProjectProfileModel } from '../core/records'
import { store } from '../core/store'
import { createDemoTesters } from '../demo/createDemoTesters'
import { setSimulatedTesters } from '../drivers/deviceManager'
import { deviceTypeFrame, encodeVersion } from '../packets/deviceInfo'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { CommonActions, navigationRef } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { CustomToastProvider } from '../ui/ToastProvider'
import { phone, press, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import BleScanScreen from './BleScanScreen'
import { dismissNotice } from './connectTester'

setUpPhone()

const page = (name: string) => ({
  load: async () => ({ default: () => <p data-testid={name}>{name}</p> }),
})
const routes = {
  NewHomeScreen: page('Home'),
  UpdateFirmwareScreen: page('Update'),
  BleScan: { load: async () => ({ default: BleScanScreen }) },
}

const template = CurrentProfile
const jobOf = (ProfileName: string, ProfileType: ProfileType): ProjectProfileModel => ({
  ...template,
  ProfileName,
  ProfileType,
  Project: { Name: 'Site A' },
})

beforeEach(async () => {
  dismissNotice()
  setCurrentDeviceInfo(new DeviceInfoModel())
  setCurrentProfile(jobOf('Roof', ProfileType.SMF))
  setSimulatedTesters(createDemoTesters())
  await ProjectRepo.createProject({ Name: 'Site A' })
})

async function open({ demoMode }: { demoMode: boolean }): Promise<void> {
  setCurrentSettingsInfo({ demoMode })
  show(
    <CustomToastProvider>
      <StackView routes={routes} initialRouteName="BleScan" />
    </CustomToastProvider>,
  )
  await wait(1000)
}

const choose = (name: string) => screen.getByText(name).click()

test('a chosen tester is connected, its job is named, and home opens', async () => {
  await ProfileRepo.createProfile(jobOf('Hall', ProfileType.MMF))
  await open({ demoMode: true })
  choose('MM-demo-tester')
  await wait(100)
  expect(textOf('ConnectingOverlay')).toContain('Connecting to MM-demo-tester')
  await wait(5000)
  expect(textOf('PopupModal')).toContain(
    'connected to an MM device. The current job will be switched to an MM job Hall, in project Site A',
  )
  press('errOkBtn')
  await wait(100)
  expect(textOf('Home')).toBe('Home')
})

test('who has gone elsewhere meanwhile stays there, and keeps the job', async () => {
  await ProfileRepo.createProfile(jobOf('Hall', ProfileType.MMF))
  await open({ demoMode: true })
  choose('MM-demo-tester')
  await wait(100)
  navigationRef.dispatch(CommonActions.navigate('UpdateFirmwareScreen'))
  await wait(5000)
  expect(CurrentDeviceInfo.IsConnected).toBe(true)
  expect(CurrentProfile.ProfileName).toBe('Roof')
  expect(screen.queryByTestId('Home')).toBeNull()
})

test('a tester is let go only after a question', async () => {
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { IsConnected: true, Name: 'MM-9', FiberDeviceType: 0 }),
  )
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id: 'AA:10:0B:FC:7A:9E' } })
  await open({ demoMode: true })
  expect(screen.getByText('MM-9')).toBeTruthy()
  press('DisconnectTester')
  press('errCancelBtn')
  expect(CurrentDeviceInfo.IsConnected).toBe(true)
  press('DisconnectTester')
  press('errOkBtn')
  await wait(2000)
  expect(screen.queryByText('MM-9')).toBeNull()
  expect(screen.getByText('No Tester Connected')).toBeTruthy()
})

describe('the firmware of a copper tester', () => {
  const [variantI, variantII] = [2, 4]

  async function connectCopper(type: number, version: string): Promise<void> {
    await open({ demoMode: false })
    const reads = { '2A25': [67], '2A27': encodeVersion(version), '2A29': encodeVersion('1.0.00') }
    for (const [id, bytes] of Object.entries(reads)) phone.ble.respond(`read 180A/${id}`, bytes)
    phone.ble.respond('read 180A/7711', [67, 117])
    phone.ble.respond('read 180A/7732', [1, 2])
    phone.ble.respond('read 180F/2A1A', [0])
    phone.ble.respond('read 8800/8820', deviceTypeFrame.encode({ type }))
    const manufacturerData = { bytes: [255, type] }
    phone.ble.advertise({
      id: 'AA:01',
      rssi: -50,
      advertising: { localName: 'Cu', serviceUUIDs: ['5500'], manufacturerData },
    })
    await wait(0)
    choose('Cu')
    await wait(5000)
    expect(CurrentDeviceInfo.IsConnected).toBe(true)
  }

  const shipImages = (content = 'code') =>
    vi.spyOn(phone.assets, 'readBytes').mockResolvedValue(new TextEncoder().encode(content))
  afterEach(() => void vi.restoreAllMocks())

  test.each([
    ['is up to date', '2.1.42', 'Software is UpToDate', 'errOkBtn', 0],
    ['could be renewed', '2.1.40', '• Latest Firmware : 2.1.42', 'errCancelBtn', 1],
  ])('%s: variant I does not stay connected', async (_, version, text, button, toasts) => {
    shipImages()
    await connectCopper(variantI, version)
    expect(textOf('PopupModal')).toContain(text)
    press(button)
    await wait(500)
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
    expect(screen.queryAllByText('Device disconnected')).toHaveLength(toasts)
    expect(screen.getByTestId('BleScanScreen')).toBeTruthy()
  })

  test.each([
    ['errOkBtn', 'Update'],
    ['errCancelBtn', 'Home'],
  ])('could be renewed: %s opens %s', async (button, opened) => {
    shipImages()
    await connectCopper(variantII, '1.0.50')
    press(button)
    await wait(100)
    expect(textOf(opened)).toBe(opened)
    expect(CurrentDeviceInfo.IsConnected).toBe(true)
  })

  test('holds up nobody while the app has only a placeholder for it', async () => {
    shipImages('MARVEX FIRMWARE PLACEHOLDER')
    await connectCopper(variantII, '1.0.00')
    expect(textOf('Home')).toBe('Home')
  })

  test('lets variant I go when the app has only a placeholder for it', async () => {
    shipImages('MARVEX FIRMWARE PLACEHOLDER')
    await connectCopper(variantI, '1.0.00')
    press('errOkBtn')
    await wait(500)
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
    expect(screen.queryByTestId('UpdateFirmwareScreen')).toBeNull()
  })
})
