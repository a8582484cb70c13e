// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { DeviceConfigurationType, ProfileType } from '../../core/constants'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { watchFiles } from '../../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../../projects/templateJobs'
import { BackBottomComponent } from '../../ui/BottomBar'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import TestOptionScreen from './TestOptionScreen'

setUpPhone()

async function open(beneath = () => null as ReactNode): Promise<void> {
  const job = copyTemplateJob(ProfileType.MMF)!
  setCurrentProfile({ ...job, Configuration: DeviceConfigurationType.LL })
  const routes = {
    NewHomeScreen: { load: async () => ({ default: beneath }) },
    TestOption: { load: async () => ({ default: TestOptionScreen }), isTransparent: true },
  }
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  act(() => navigationRef.navigate('TestOption'))
  await wait(10)
}

const chosen = () => screen.getAllByRole('radio', { checked: true }).map(card => card.textContent)

async function choose(text: string): Promise<void> {
  fireEvent.click(screen.getByText(text))
  // The choice is saved, then the sheet slides away.
  await wait(500)
  await wait(500)
}

test('fibers with a label each are saved at once, and then ask how these are made', async () => {
  await open()
  await choose('Duplex Fiber in Separate Label ID')
  const choice = { TestOption: 'Duplex Fiber in Separate Label ID' }
  const inTurn = { ...choice, TestOptionDetails: 'Sequential Label ID' }
  expect(CurrentProfile).toMatchObject(inTurn)
  await choose('Duplex Fiber in Separate Label ID')
  expect(chosen()).toEqual(Object.values(inTurn))
  await choose('Append -A/-B')
  expect(CurrentProfile).toMatchObject({ ...choice, TestOptionDetails: 'Append -A/-B' })
  expect(getActiveRouteName()).toBe('NewHomeScreen')
})

test('a choice that cannot be saved is told, and the one that holds is shown again', async () => {
  await open()
  phone.files = watchFiles(phone.files, ({ isChange }) => {
    if (isChange) throw new Error('full')
  })
  await choose('Single Fiber')
  expect(textOf('PopupModal')).toContain('value is not changed')
  press('errOkBtn')
  expect(chosen()).toEqual(['Duplex Fiber in same Label ID'])
  press('CancelChoice')
  await wait(1000)
  expect(getActiveRouteName()).toBe('NewHomeScreen')
})

test('another job that becomes current is not asked about', async () => {
  await open()
  act(() => setCurrentProfile(copyTemplateJob(ProfileType.LPCU)!))
  await wait(1000)
  expect(getActiveRouteName()).toBe('NewHomeScreen')
})

test('back in a browser closes the sheet alone, however often it is pressed', async () => {
  Object.assign(phone.lifecycle, { exitApp: undefined })
  const leave = vi.fn()
  await open(() => <BackBottomComponent onclickBack={leave} />)
  act(() => void phone.lifecycle.pressBack())
  act(() => void phone.lifecycle.pressBack())
  await wait(1000)
  expect([getActiveRouteName(), leave.mock.calls.length]).toEqual(['NewHomeScreen', 0])
})
