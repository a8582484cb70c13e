// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { getActiveRouteName, navigationRef } from '../navigation'
import { StackView } from '../StackView'
import { press, setUpPhone, show, textOf, wait } from '../testFrame'
import { ChooseScreen } from './ChooseScreen'

/**
 * Runs ChooseScreen in a real stack with two mocks: load supplies the fruits and choose carries
 * one out. open starts at home and navigates on, so that Back has somewhere to lead. Both mocks
 * answer only as each test has told them beforehand; a load without a queued answer would return
 * undefined, on which the screen cannot call then.
 */
declare module '../navigation' {
  interface Routes {
    TestFruits: undefined
  }
}

setUpPhone()

const load = vi.fn<() => Promise<string[]>>()
const choose = vi.fn<(fruit: string) => Promise<void>>()

const Fruits = () => (
  <ChooseScreen
    title="Fruits"
    load={load}
    row={{ text: fruit => fruit, isCurrent: fruit => fruit === 'Pear', testID: 'Fruit' }}
    onChoose={choose}
    failureText="No fruit today"
    log={{ back: '', home: '' }}
  />
)

async function open(): Promise<void> {
  const routes = {
    NewHomeScreen: { load: async () => ({ default: () => null }) },
    TestFruits: { load: async () => ({ default: Fruits }) },
  }
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  act(() => navigationRef.navigate('TestFruits'))
  await wait(10)
}

const rows = () => screen.queryAllByTestId('Fruit')

test('what could not be found is looked for again when the user asks, and for another job', async () => {
  load.mockRejectedValueOnce(new Error('EIO')).mockResolvedValueOnce(['Apple', 'Pear'])
  await open()
  press('FindAgain')
  await wait(10)
  expect(rows().map(row => row.getAttribute('aria-current'))).toEqual([null, 'true'])

  load.mockResolvedValueOnce([])
  // Another profile name changes the job key, which makes the screen load again without a press.
  setCurrentProfile({ ...CurrentProfile, ProfileName: 'Other' })
  await wait(10)
  expect(rows()).toEqual([])
  expect(textOf('Notice')).toContain('No Data Available')
})

test('one choice is carried out at a time, and nobody leaves before a failure is told', async () => {
  load.mockResolvedValueOnce(['Apple', 'Pear'])
  await open()
  // Holds the reject function of the pending choice, so the test decides when it fails.
  let fail = (_: Error) => {}
  choose.mockImplementationOnce(
    () =>
      new Promise((_, reject) => {
        fail = reject
      }),
  )
  // Both rows are pressed while nothing has been settled; only the first may reach choose.
  for (const row of rows()) fireEvent.click(row)
  await wait(10)
  expect(choose.mock.calls).toEqual([['Apple']])
  // Both ways out are ignored as long as the choice is busy. After the failure has been shown and
  // confirmed, Back works again.
  press('BackBtnClick')
  press('ProjectHomeBtn')
  expect(getActiveRouteName()).toBe('TestFruits')
  fail(new Error('full'))
  await wait(10)
  expect(textOf('PopupModal')).toContain('No fruit today')
  press('errOkBtn')
  press('BackBtnClick')
  expect(getActiveRouteName()).toBe('NewHomeScreen')
})
