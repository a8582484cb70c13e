// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { refreshDecimalSeparator } from '../i18n/decimals'
import { CheckboxWithText } from './CheckboxWithText'
import { CustomDropdown } from './CustomDropdown'
import { CustomInput } from './CustomInput'
import { DecimalInput } from './DecimalInput'
import { useBackButton } from './overlays'
import { RadioButton } from './RadioButton'
import { phone, press, setUpPhone, show, textOf } from './testFrame'

// Checks the single input parts of the screens by what a user sees and does: number fields, text
// fields, a dropdown, a checkbox and a radio button. Each test draws one part with show, acts on
// it through test IDs or DOM events, and then reads the document and the mocked callbacks. Where
// show's result is kept, it draws the same part again with other props. The dropdown tests share
// one list of two items, whose test IDs end in the position of the item.
setUpPhone()

// A row holds the value, its decimals, the text while editing, the text at rest, and what leaving
// the field commits, with null for no commit. '1,5' commits '1.5' because the stored form has a
// point, while '1.5' is that form already. '-2.5' becomes '-2', as a half is rounded up. '1.005'
// must give '1.01', though its nearest binary number lies just below the half and plain toFixed(2)
// gives '1.00'.
test.each<[string | number | undefined, number | 'preserve', string, string, string | null]>([
  ['1.5', 'preserve', '1,5', '1,5', null],
  ['1,5', 'preserve', '1,5', '1,5', '1.5'],
  [' 2.5 ', 'preserve', ' 2,5 ', '2,5', '2.5'],
  [3, 'preserve', '3', '3', null],
  ['1.', 'preserve', '1,', '1.', null],
  ['1.2.3', 'preserve', '1,2,3', '1.2.3', null],
  [undefined, 'preserve', '', '', null],
  ['2.6', 0, '2,6', '3', '3'],
  ['-2.5', 0, '-2,5', '-2', '-2'],
  ['4', 0, '4', '4', null],
  ['abc', 0, 'abc', '', ''],
  ['1.005', 2, '1,005', '1,01', '1.01'],
])('a number field that holds %j with decimals %s', (value, decimals, edited, shown, committed) => {
  // The fake formatter writes a comma, so the separator does not depend on the machine that runs
  // the test. It has to be in place before the separator is read again.
  vi.spyOn(Intl, 'NumberFormat').mockImplementation(
    () => ({ format: () => '1,1', resolvedOptions: () => ({ locale: 'de-DE' }) }) as never,
  )
  refreshDecimalSeparator()
  const onCommit = vi.fn()
  show(<DecimalInput value={value} decimals={decimals} onChangeValue={onCommit} testID="number" />)
  const field = screen.getByTestId<HTMLInputElement>('number')
  expect(field.value).toBe(shown)
  fireEvent.focus(field)
  expect(field.value).toBe(edited)
  fireEvent.blur(field)
  expect(field.value).toBe(shown)
  // The whole list of calls is compared, so focus and blur on a value that needs no correction
  // must not commit at all.
  expect(onCommit.mock.calls).toEqual(committed === null ? [] : [[committed]])
  // Typing commits at once and with a point. It holds for the rows with 0 decimals too, so '7.25'
  // is not rounded while it is typed.
  fireEvent.change(field, { target: { value: '7,25' } })
  expect(onCommit).toHaveBeenLastCalledWith('7.25')
})

test('a password can be looked at; an e-mail address gets its own keyboard', () => {
  const redraw = show(<CustomInput title="Code" value="1234" isPassword error="" />)
  const type = () => screen.getByTestId('customInputView').getAttribute('type')
  expect(type()).toBe('password')
  fireEvent.click(screen.getByRole('button'))
  expect(type()).toBe('text')
  // An empty error text counts as no error and draws no alert.
  expect(screen.queryByRole('alert')).toBeNull()

  redraw(<CustomInput keyboardType="email-address" inputExtra={{ maxLength: 40 }} error="Wrong" />)
  const field = screen.getByTestId('customInputView')
  expect(field.getAttribute('autocapitalize')).toBe('none')
  expect(field.getAttribute('maxlength')).toBe('40')
  expect(screen.getByRole('alert').textContent).toBe('Wrong')
})

// An input method for Japanese uses Enter to confirm the word being composed. That press carries
// isComposing and must neither submit nor take the focus away; the next Enter does both.
test('the return key ends the entry, unless it only ends a word', () => {
  const onSubmitEditing = vi.fn()
  show(<CustomInput value="ラック" onSubmitEditing={onSubmitEditing} />)
  const field = screen.getByTestId('customInputView')
  field.focus()
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true })
  expect([onSubmitEditing.mock.calls.length, document.activeElement]).toEqual([0, field])
  fireEvent.keyDown(field, { key: 'Enter' })
  expect(onSubmitEditing).toHaveBeenCalledOnce()
  expect(document.activeElement).not.toBe(field)
})

/**
 * The position in the array becomes the value: 'Class 3' has 0 and 'Class 4' has 1.
 */
const data = ['Class 3', 'Class 4'].map((label, value) => ({ label, value }))

test('a dropdown opens by a press or from outside, and closes with the choice', () => {
  const onSelect = vi.fn()
  const dropdown = (props: { forceOpen?: boolean; disable?: boolean }) => (
    <CustomDropdown data={data} selectedItem={data[1]} onSelect={onSelect} {...props} />
  )
  const isOpen = () => screen.queryByTestId('customDropdown-item-0') !== null
  const redraw = show(dropdown({}))
  expect(textOf('customDropdown-selectedValue')).toBe('Class 4')
  press('customDropdown')
  expect(isOpen()).toBe(true)
  press('customDropdown')
  expect(isOpen()).toBe(false)

  redraw(dropdown({ forceOpen: true }))
  // forceOpen is still true here, yet the choice closes the list.
  press('customDropdown-item-0')
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(data[0])
  expect(isOpen()).toBe(false)

  redraw(dropdown({ forceOpen: false, disable: true }))
  press('customDropdown')
  expect(isOpen()).toBe(false)
})

function Foot({ onBack }: { onBack: () => boolean }) {
  useBackButton(onBack)
  return null
}

// Foot stands for a screen with its own answer to Back. The first press must be used up by the
// open list, so leave has no calls yet; the second finds the list closed and reaches leave.
test('Back closes an open list, not the screen on which it stands', () => {
  const leave = vi.fn(() => true)
  show(
    <>
      <CustomDropdown data={data} />
      <Foot onBack={leave} />
    </>,
  )
  press('customDropdown')
  act(() => void phone.lifecycle.pressBack())
  expect([screen.queryByTestId('customDropdown-item-0'), leave.mock.calls.length]).toEqual([
    null,
    0,
  ])
  phone.lifecycle.pressBack()
  expect(leave).toHaveBeenCalledOnce()
})

test('a list is worked by arrow keys, and its field has the focus again after a choice', () => {
  const onSelect = vi.fn()
  show(<CustomDropdown data={data} onSelect={onSelect} />)
  press('customDropdown')
  // Each key goes to whatever has the focus by then, so the focus itself has to move. Three steps
  // down are more than two items need, which takes the walk to the end of the list as well.
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowDown']) {
    fireEvent.keyDown(document.activeElement!, { key })
  }
  expect(document.activeElement).toBe(screen.getByTestId('customDropdown-item-1'))
  press('customDropdown-item-1')
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(data[1])
  // The chosen item vanishes with the list, so the focus must be handed back to the field
  // explicitly.
  expect(document.activeElement).toBe(screen.getByTestId('customDropdown'))
})

test('a press on a labelled box counts once, wherever it lands', () => {
  const onPress = vi.fn()
  show(<CheckboxWithText label="All" onPress={onPress} />)
  press('customCheckbox')
  expect(onPress).toHaveBeenCalledTimes(1)
  // The total must be 2 after the label. If the label answered the press and also passed it on to
  // the box, it would be 3.
  press('checkboxlabel_CheckboxWithText')
  expect(onPress).toHaveBeenCalledTimes(2)
})

test('a radio button compares its value exactly', () => {
  // A loose comparison would take "1" and 1 for equal and show the button as chosen.
  show(<RadioButton<string | number> value="1" selected={1} />)
  expect(screen.getByTestId('radioBtn').getAttribute('aria-checked')).toBe('false')
})
