// @vitest-environment happy-dom
import { act } from '@testing-library/react'
import { useEffect } from 'react'
import { expect, test } from 'vitest'
import { AutomatedAutoTestInfo, setAutomatedAutoTestInfo } from '../core/current'
import { changeJobInTurn } from '../repositories/jobFiles'
import { TriggerManager } from '../repositories/syncState'
import { navigationRef, StackActions } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { phone, setUpPhone, show, wait } from '../ui/testFrame'
import { atRest } from './atRest'

setUpPhone()

const events: string[] = []
const screenOf = (name: string) => async () => ({
  default: () => {
    useEffect(() => {
      events.push(`${name} opens`)
      return () => void events.push(`${name} ends`)
    }, [])
    return null
  },
})

const names = [
  'NewHomeScreen',
  'AutoTestProgressScreen',
  'SettingScreen',
  'RecycleBinScreen',
] as const

async function openAll() {
  const routes = Object.fromEntries(names.map(name => [name, { load: screenOf(name) }]))
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  for (const name of names.slice(1)) {
    await act(async () => navigationRef.dispatch(StackActions.push(name)))
    await wait(0)
  }
  events.length = 0
}

test('tests end, what is being saved is saved, and then nothing changes but by the work', async () => {
  await openAll()
  TriggerManager.syncEnabled = true
  setAutomatedAutoTestInfo({ ...AutomatedAutoTestInfo, AutomatedAutoTestIsInProgress: true })
  const saving = changeJobInTurn(async () => {
    await phone.files.write('result', '')
    await phone.files.write('label', '')
    events.push('a result is saved')
  })
  let late: Promise<unknown> | undefined
  await act(() =>
    atRest(async files => {
      events.push('the work begins')
      expect(TriggerManager.syncEnabled).toBe(false)
      expect(AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress).toBe(false)
      late = phone.files.write('late', '').then(() => events.push('a late change'))
      await files.write('own', '')
      events.push('the work ends')
    }),
  )
  await Promise.all([saving, late])
  expect(events).toEqual([
    'AutoTestProgressScreen ends',
    'a result is saved',
    'the work begins',
    'the work ends',
    'a late change',
  ])
  const open = navigationRef.getRootState()?.routes.map(({ name }) => name)
  expect(open).toEqual(['NewHomeScreen', 'SettingScreen', 'RecycleBinScreen'])
})

test('the sync goes on after work that has failed', async () => {
  TriggerManager.syncEnabled = true
  await expect(atRest(() => Promise.reject(new Error('full')))).rejects.toThrow('full')
  expect(TriggerManager.syncEnabled).toBe(true)
  await phone.files.write('late', '')
})
