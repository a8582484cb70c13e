// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { getActiveRouteName, navigationRef } from '../navigation'
import { StackView } from '../StackView'
import { press, setUpPhone, show, textOf, wait } from '../testFrame'
import { DecimalRow } from './DecimalRow'
import { Draft } from './draft'
import { EditScreen } from './EditScreen'

/**
 * Runs EditScreen with a real Draft and two number rows, and follows a value from typing through
 * check and write to the screen that opens next. The route draws TankScreen without props, so
 * draft and hasButton are shared variables: beforeEach makes the draft and openTank sets the
 * button before anything is drawn. Both saving by the button and going back lead to TestTanks,
 * while the home button leads to NewHomeScreen, so the route shows which way was taken.
 */
declare module '../navigation' {
  interface Routes {
    TestEdit: undefined
    TestTanks: undefined
  }
}

setUpPhone()

interface Tank {
  liters: number | string
  pumps: number | string
}

const write = vi.fn<(tank: Tank) => Promise<void>>()
/**
 * Counts how often the content of the screen is drawn. It must stay at one after typing, as each
 * row listens to the draft for itself.
 */
const Neighbour = vi.fn(() => null)
const openTanks = () => navigationRef.navigate('TestTanks')

let draft: Draft<Tank>
let hasButton: boolean

beforeEach(() => {
  // Also removes the lasting rejection that a test may have set, so writing succeeds unless a test
  // says otherwise.
  write.mockReset().mockResolvedValue()
  Neighbour.mockClear()
  // The draft takes its first values, a check that lists the faults, and the writer. Zero,
  // negative numbers and text that is no number all fail the check for liters.
  draft = new Draft<Tank>(
    { liters: 5, pumps: 1 },
    ({ liters }) => (Number(liters) > 0 ? [] : [{ field: 'liters', text: 'Dry', title: 'Alert' }]),
    write,
  )
})

const TankScreen = () => (
  <EditScreen
    title="Tank"
    draft={draft}
    save={hasButton ? { text: 'Save', open: openTanks } : undefined}
    back={{ log: '', open: openTanks, question: { title: 'Leave?', text: 'All will be lost.' } }}
    home={{ log: '' }}
    failureText="Not saved"
  >
    <DecimalRow draft={draft} field="liters" label="Liters" />
    <DecimalRow draft={draft} field="pumps" label="Pumps" />
    <Neighbour />
  </EditScreen>
)

const blank = { load: async () => ({ default: () => null }) }

async function openTank(options: { hasButton: boolean }): Promise<void> {
  hasButton = options.hasButton
  const routes = {
    NewHomeScreen: blank,
    TestTanks: blank,
    TestEdit: { load: async () => ({ default: TankScreen }) },
  }
  show(<StackView routes={routes} initialRouteName="TestEdit" />)
  await wait(10)
}

const field = (name: keyof Tank) => screen.getByTestId<HTMLInputElement>(name)
const type = (name: keyof Tank, value: string) =>
  fireEvent.change(field(name), { target: { value } })

/**
 * Gives the route after the press has had time to save and navigate.
 */
async function tap(testID: string): Promise<string | null> {
  press(testID)
  await wait(20)
  return getActiveRouteName()
}

test('a button saves; leaving without it asks when there is something to lose', async () => {
  await openTank({ hasButton: true })
  type('liters', '7')
  expect(Neighbour).toHaveBeenCalledOnce()
  expect(await tap('BackBtnClick')).toBe('TestEdit')
  expect(await tap('errCancelBtn')).toBe('TestEdit')
  // The field now gives the text '5' where the draft began with the number 5. That counts as
  // unchanged, so Back leaves without a question.
  type('liters', '5')
  expect(await tap('BackBtnClick')).toBe('TestTanks')
  expect(write).not.toHaveBeenCalled()

  act(() => navigationRef.navigate('TestEdit'))
  type('liters', '7')
  await tap('BackBtnClick')
  expect(await tap('errOkBtn')).toBe('TestTanks')
  expect(write).not.toHaveBeenCalled()
})

test('two presses on the button save once, also what was left as it is', async () => {
  await openTank({ hasButton: true })
  press('SaveButton')
  // Home is pressed while the save is under way. It must not win: the first press on the button
  // decides that TestTanks opens.
  press('ProjectHomeBtn')
  expect(await tap('SaveButton')).toBe('TestTanks')
  // The button writes even when nothing has been changed.
  expect(write.mock.calls).toEqual([[{ liters: 5, pumps: 1 }]])
})

test('without a button leaving saves what is right and what has changed', async () => {
  await openTank({ hasButton: false })
  type('liters', '0')
  expect(await tap('ProjectHomeBtn')).toBe('TestEdit')
  expect(textOf('PopupModal')).toContain('Dry')
  // Confirming the message moves the focus to the field at fault, which keeps the text of the
  // fault beside it.
  await tap('errOkBtn')
  expect(screen.getByRole('alert').textContent).toBe('Dry')
  expect(document.activeElement).toBe(field('liters'))
  // The right value removes the fault at once, without another try to leave. It is also the first
  // value again, so there is nothing to write.
  type('liters', '5')
  expect(screen.queryByRole('alert')).toBeNull()
  expect(await tap('ProjectHomeBtn')).toBe('NewHomeScreen')
  expect(write).not.toHaveBeenCalled()
})

test('typing replaces a number that was tapped; the done key saves and leads back', async () => {
  await openTank({ hasButton: false })
  field('liters').focus()
  await wait(20)
  // '5' is one character long, so 0 to 1 is all of it.
  expect([field('liters').selectionStart, field('liters').selectionEnd]).toEqual([0, 1])
  type('liters', '6,5')
  fireEvent.keyDown(field('liters'), { key: 'Enter' })
  await wait(10)
  // Only the typed field becomes text, with a point for the comma; pumps remains the number it
  // was.
  expect(write.mock.calls).toEqual([[{ liters: '6.5', pumps: 1 }]])
  expect(getActiveRouteName()).toBe('TestTanks')
})

test('what cannot be written stays to be tried again, and nobody is locked in', async () => {
  await openTank({ hasButton: false })
  // The rejection lasts for both tries to leave.
  write.mockRejectedValue(new Error('full'))
  type('liters', '6')
  expect(await tap('ProjectHomeBtn')).toBe('TestEdit')
  expect(textOf('PopupModal')).toContain('Not saved')
  await tap('errOkBtn')
  expect(field('liters').value).toBe('6')
  await tap('ProjectHomeBtn')
  expect(write).toHaveBeenCalledTimes(2)
  // The second button of the failure message gives the changes up and goes on to where the user
  // was heading, here home.
  expect(await tap('errCancelBtn')).toBe('NewHomeScreen')
})
