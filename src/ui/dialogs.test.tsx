// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { store } from '../core/store'
import { ActionSheet, useActionSheet } from './ActionSheet'
import { CodeDialog } from './CodeDialog'
import { CustomBottomSheet } from './CustomBottomSheet'
import { CustomDropdown } from './CustomDropdown'
import { GeneralModalComponent } from './GeneralModalComponent'
import { Menu, MenuOption, MenuOptions, MenuTrigger } from './Menu'
import { PopupModalComponent, type PopupModalProps } from './PopupModalComponent'
import { phone, press, setUpPhone, show, textOf, wait } from './testFrame'
import { WheelPickerModal } from './WheelPickerModal'

setUpPhone()

const nothing = () => {}

// Each row gives a name, the props added to an OK handler, and the labels expected from left to
// right. The cancel button depends on its handler, and the string 'false' hides it even so. A text
// given for OK wins over the one that the kind of popup brings.
test.each<[string, Partial<PopupModalProps>, string[]]>([
  ['only informs', {}, ['OK']],
  ['asks', { onpressCancel: nothing }, ['CANCEL', 'OK']],
  ['must not be cancelled now', { onpressCancel: nothing, cancelButtonVisible: 'false' }, ['OK']],
  [
    'asks yes or no, with a label of its own',
    { onpressCancel: nothing, isVFLPopup: true, okButtonText: 'Retry' },
    ['NO', 'Retry'],
  ],
  [
    'asks to go on',
    { onpressCancel: nothing, isTRCTestedLabel: true, cancelButtonVisible: 'true' },
    ['Exit', 'Continue'],
  ],
])('a popup that %s has the right buttons', (_, props, labels) => {
  show(<PopupModalComponent onpressOK={nothing} {...props} />)
  // Buttons are found in document order, so this checks their order as well as their labels.
  expect(screen.getAllByRole('button').map(button => button.textContent)).toEqual(labels)
})

// An undefined part is skipped. The doubled backslash makes a backslash followed by an n, not a
// real line break, and the popup must break the line there all the same. Bold that is opened but
// not closed, as in the last line, reaches to the end.
test('a popup joins the parts of its texts, breaks lines and writes marked words in bold', () => {
  show(
    <PopupModalComponent
      labelName={['Delete ', undefined, 'job?']}
      descriptionName={'All results\\n**Note:** go too\n**Really'}
      onpressOK={nothing}
    />,
  )
  const lines = [...screen.getByTestId('PopupModal').querySelectorAll('p')]
  expect(lines.map(line => line.innerHTML)).toEqual([
    'Delete job?',
    'All results',
    '<strong>Note:</strong> go too',
    '<strong>Really</strong>',
  ])
})

test('a popup waits for the work that it has led to, which a second tap does not start again', async () => {
  // Replaced by the promise's own resolve once the work is called, so the test decides when the
  // work ends.
  let finish = () => {}
  const work = vi.fn(() => new Promise<void>(resolve => (finish = resolve)))
  const cancel = vi.fn()
  show(<PopupModalComponent onpressOK={work} onpressCancel={cancel} />)
  // The second OK and the Cancel both fall in the time when the promise is still open, and neither
  // may have an effect.
  for (const button of ['errOkBtn', 'errOkBtn', 'errCancelBtn']) press(button)
  expect([work, cancel].map(({ mock }) => mock.calls.length)).toEqual([1, 0])
  finish()
  // Lets what follows the promise run before Cancel is tried again.
  await wait(0)
  press('errCancelBtn')
  expect(cancel).toHaveBeenCalled()
})

// What pressBack returns tells whether anything took the press. A popup that stays open still
// takes it, so that nothing beneath reacts.
test('the back button passes a popup by, unless the caller allows it', () => {
  const redraw = show(<PopupModalComponent onpressOK={nothing} />)
  act(() => void expect(phone.lifecycle.pressBack()).toBe(true))
  expect(screen.queryByTestId('PopupModal')).not.toBeNull()

  redraw(<PopupModalComponent onpressOK={nothing} disableBackClose={false} />)
  act(() => void phone.lifecycle.pressBack())
  // The popup went although its caller still draws it: without a visible prop it keeps track of
  // that itself.
  expect(screen.queryByTestId('PopupModal')).toBeNull()
  // Nothing is left to take the press.
  expect(phone.lifecycle.pressBack()).toBe(false)

  // Once visible is given, it decides, and even brings back a popup that was closed.
  redraw(<PopupModalComponent onpressOK={nothing} visible />)
  expect(screen.queryByTestId('PopupModal')).not.toBeNull()
  redraw(<PopupModalComponent onpressOK={nothing} visible={false} />)
  expect(screen.queryByTestId('PopupModal')).toBeNull()
})

// The value prop is only a start. Drawing the dialog again with another one must neither overwrite
// what was typed nor count as a change, hence exactly one call.
test('an input dialog starts with its value, takes the focus and tells every change', async () => {
  const onChangeText = vi.fn()
  const onCheckBoxChange = vi.fn()
  const dialog = (value: string) => (
    <GeneralModalComponent
      labelName="Name"
      value={value}
      onChangeText={onChangeText}
      enableCheckBox
      checkBoxState
      onCheckBoxChange={onCheckBoxChange}
      okayBtn={nothing}
      cancelBtn={nothing}
      isLoading
    />
  )
  const redraw = show(dialog('Job 1'))
  // The focus need not be there at once, only within 100 milliseconds.
  await wait(100)
  const field = screen.getByTestId<HTMLInputElement>('generalModalTextInput1')
  expect(document.activeElement).toBe(field)
  fireEvent.change(field, { target: { value: 'Job 12' } })
  redraw(dialog('Other'))
  expect(field.value).toBe('Job 12')
  expect(onChangeText).toHaveBeenCalledExactlyOnceWith('Job 12')

  press('generalModalCheckBox')
  // The box starts checked, so a press reports false.
  expect(onCheckBoxChange).toHaveBeenCalledExactlyOnceWith(false)
  // While loading, OK is marked as disabled but Cancel still works, so the user can leave.
  expect(screen.getByTestId('generalOkBtn').getAttribute('aria-disabled')).toBe('true')
  expect(screen.getByTestId('generalCancelBtn')).toHaveProperty('disabled', false)
})

/** A sheet with a list to open and a question over it. */
function Layers({ startsAsked = false }) {
  // With startsAsked the sheet and the question over it appear in the same render. Otherwise each
  // is opened by its own button.
  const [isSheetOpen, setSheetOpen] = useState(startsAsked)
  const [isAsking, setAsking] = useState(startsAsked)
  return (
    <>
      <button type="button" data-testid="openSheet" onClick={() => setSheetOpen(true)} />
      {isSheetOpen && (
        <CustomBottomSheet visible onClose={() => setSheetOpen(false)} testID="sheet">
          <CustomDropdown data={[{ label: 'Class 3', value: 3 }]} />
          <button type="button" data-testid="ask" onClick={() => setAsking(true)} />
          {isAsking && (
            <PopupModalComponent
              onpressOK={nothing}
              disableBackClose={false}
              onRequestClose={() => setAsking(false)}
            />
          )}
        </CustomBottomSheet>
      )}
    </>
  )
}

/**
 * From the uppermost to the lowest. The first item of the dropdown stands for its open list, and
 * filtering keeps this order.
 */
const openLayers = ['PopupModal', 'customDropdown-item-0', 'sheet']
const seeLayers = () => openLayers.filter(id => screen.queryByTestId(id))
async function pressBack(): Promise<void> {
  act(() => void phone.lifecycle.pressBack())
  // Longer than the 180 milliseconds for which a closing sheet is still drawn.
  await wait(300)
}
const hasFocus = (id: string) => document.activeElement === screen.getByTestId(id)

test('Back closes only the uppermost layer, and the focus returns to where it was beneath', async () => {
  show(<Layers />)
  for (const id of ['openSheet', 'customDropdown']) {
    // The button takes the focus before it is pressed, so that there is a known place for the
    // focus to return to.
    screen.getByTestId(id).focus()
    press(id)
  }
  await pressBack()
  // One press closed the list and left the sheet, with the focus on the control that had opened
  // the list.
  expect([seeLayers(), hasFocus('customDropdown')]).toEqual([['sheet'], true])

  screen.getByTestId('ask').focus()
  press('ask')
  expect(screen.getByTestId('PopupModal').contains(document.activeElement)).toBe(true)
  // What lies beneath the popup must be inert, or the keyboard could still reach it.
  expect(screen.getByTestId('ask').closest('[inert]')).not.toBeNull()
  await pressBack()
  expect([seeLayers(), hasFocus('ask')]).toEqual([['sheet'], true])
  await pressBack()
  // The focus goes back past the sheet to the button on the page, which was focused before any
  // layer opened.
  expect([seeLayers(), hasFocus('openSheet')]).toEqual([[], true])
})

// React runs the effects of a child before those of its parent, so for layers from one render the
// order of effects is not the order on screen. The popup must still go first and the sheet stay.
test('layers that appear together are closed from the top too', async () => {
  show(<Layers startsAsked />)
  await pressBack()
  expect(seeLayers()).toEqual(['sheet'])
})

test('a hidden screen opens with its exact code only', () => {
  const onGranted = vi.fn()
  // Gives back the function to run for a code, or undefined if the code is unknown.
  const find = (typed: string) => (typed === '1234' ? onGranted : undefined)
  show(<CodeDialog labelName="Code" find={find} onCancel={nothing} />)
  const enter = (value: string) => {
    fireEvent.change(screen.getByTestId('generalModalTextInput1'), { target: { value } })
    press('generalOkBtn')
  }
  // The space at the end must reach the comparison: if the text were trimmed, access would be
  // granted here.
  enter('1234 ')
  expect(onGranted).not.toHaveBeenCalled()
  expect(textOf('popupErrMsg')).toBe('Please enter the correct password')
  enter('1234')
  expect(onGranted).toHaveBeenCalledOnce()
})

// No prop carries the job type, so the dialog has to read it from the store and write it there.
// LPCU is shown as Copper Test, and after two presses the later one counts.
test('the job type chosen in the dialog is the one of the store', () => {
  store.dispatch({ type: 'SET_RADIO_VALUE', payload: 'LPCU' })
  show(
    <GeneralModalComponent
      labelName="Name"
      onChangeText={nothing}
      showRadion
      okayBtn={nothing}
      cancelBtn={nothing}
    />,
  )
  const chosen = () => screen.getByRole('radio', { checked: true }).textContent
  expect(chosen()).toBe('Copper Test')
  press('option-cupoe')
  press('option-smf')
  expect(chosen()).toBe('SM Fiber Certification')
  expect(store.getState().profileInfo.radioValue).toBe('SMF')
  expect(screen.queryByTestId('option-mpo')).toBeNull()
})

test('a menu closes before its action runs; disabled actions do nothing', () => {
  const events: string[] = []
  // The menu counts as open while its first option is drawn.
  const isOpen = () => screen.queryByTestId('copy') !== null
  show(
    <Menu>
      <MenuTrigger testID="trigger">Actions</MenuTrigger>
      <MenuOptions>
        <MenuOption testID="copy" disabled onSelect={() => events.push('copy')}>
          Copy
        </MenuOption>
        <MenuOption testID="delete" onSelect={() => events.push('delete')}>
          Delete
        </MenuOption>
      </MenuOptions>
    </Menu>,
  )
  expect(isOpen()).toBe(false)
  press('trigger')
  // A disabled option neither runs its action nor closes the menu.
  press('copy')
  expect(isOpen()).toBe(true)
  press('delete')
  expect([isOpen(), events]).toEqual([false, ['delete']])

  // The second opening checks the focus: it moves into the menu, and the back button returns it to
  // the trigger.
  screen.getByTestId('trigger').focus()
  press('trigger')
  expect(document.activeElement).toBe(screen.getByRole('dialog'))
  act(() => void expect(phone.lifecycle.pressBack()).toBe(true))
  expect(isOpen()).toBe(false)
  expect(document.activeElement).toBe(screen.getByTestId('trigger'))
  // React logs an error thrown while rendering, which would clutter the output of a test that
  // expects one.
  vi.spyOn(console, 'error').mockImplementation(nothing)
  expect(() => show(<MenuOption>Alone</MenuOption>)).toThrow('inside a <Menu> component')
})

/**
 * Pulls an element down by a distance in pixels, over a duration in milliseconds. The system time
 * is set along with each event, so code that reads the clock sees the intended speed. The way is
 * covered in two moves: for 61 pixels the pointer goes from 100 to 130.5 and then 161.
 */
const drag = (element: Element, distance: number, duration: number) => {
  const at = (clientY: number, time: number) => {
    vi.setSystemTime(time)
    return { pointerId: 1, clientX: 0, clientY }
  }
  // The pointer exists only in these events, so there is nothing to capture.
  element.setPointerCapture = nothing
  fireEvent.pointerDown(element, at(100, 0))
  fireEvent.pointerMove(element, at(100 + distance / 2, duration / 2))
  fireEvent.pointerMove(element, at(100 + distance, duration))
  fireEvent.pointerUp(element, at(100 + distance, duration))
}

// Each row gives a name, whether swiping is allowed, and the way of closing. Only the second uses
// the function passed to it, which draws the sheet again with visible set to false. The swipe is
// slow, 61 pixels in 5 seconds, so that its distance decides and not its speed.
test.each([
  ['is swiped far enough', true, () => drag(screen.getByTestId('sheet'), 61, 5000)],
  ['loses its caller', true, (close: () => void) => close()],
  ['sees the back button', false, () => phone.lifecycle.pressBack()],
  ['is closed', false, () => screen.getByLabelText('Close').click()],
  ['is left by its backdrop', false, () => screen.getByTestId('sheet').click()],
])('a sheet that %s goes down, then tells so once', async (_, canSwipe, close) => {
  const onClose = vi.fn()
  const sheet = (visible: boolean) => (
    <CustomBottomSheet
      visible={visible}
      enableSwipeToClose={canSwipe}
      onClose={onClose}
      testID="sheet"
    />
  )
  const redraw = show(sheet(true))
  act(() => void close(() => redraw(sheet(false))))
  // The two waits pin the length of the way down: after 179 milliseconds the sheet is still there,
  // after 180 it is gone.
  await wait(179)
  expect(screen.queryByTestId('sheet')).not.toBeNull()
  await wait(1)
  expect(screen.queryByTestId('sheet')).toBeNull()
  // A caller usually answers onClose by setting visible to false. That must not lead to a second
  // call.
  redraw(sheet(false))
  await wait(1000)
  expect(onClose).toHaveBeenCalledOnce()
})

test('a sheet springs back from a short pull, and cannot be pulled unless allowed', async () => {
  const onClose = vi.fn()
  const redraw = show(
    <CustomBottomSheet visible enableSwipeToClose onClose={onClose} testID="sheet" />,
  )
  // 50 pixels are too few where 61 were enough in the test above, at the same duration.
  drag(screen.getByTestId('sheet'), 50, 5000)
  redraw(<CustomBottomSheet visible onClose={onClose} testID="sheet" />)
  // Far and fast enough to close a sheet, were swiping allowed.
  drag(screen.getByTestId('sheet'), 200, 100)
  await wait(1000)
  expect(onClose).not.toHaveBeenCalled()
})

const chooseAction = vi.fn()

/**
 * A component of its own, because the hook must be called while rendering, beneath the
 * ActionSheet.
 */
function Asker() {
  const { showActionSheet } = useActionSheet()
  // The ids differ from the positions 0 and 1, so the answer shows which of the two is reported.
  const actions = [
    { id: 7, title: 'Photo' },
    { id: 9, title: 'Gallery' },
  ]
  return (
    <button
      type="button"
      data-testid="ask"
      onClick={() => showActionSheet({ title: 'Picture', actions }, chooseAction)}
    />
  )
}

test('an action sheet answers with the chosen action', async () => {
  show(
    <ActionSheet>
      <Asker />
    </ActionSheet>,
  )
  press('ask')
  expect(screen.getByText('Picture')).toBeTruthy()
  const buttons = screen.getAllByTestId('customButton')
  expect(buttons.map(button => button.textContent)).toEqual(['Photo', 'Gallery'])
  fireEvent.click(buttons[1]!)
  // Leaves time for the sheet to go before both the answer and its absence are checked.
  await wait(500)
  expect(chooseAction).toHaveBeenCalledExactlyOnceWith(9)
  expect(screen.queryByTestId('customButton')).toBeNull()
})

test('a wheel reports the entry under its line, and hides only when its caller says so', () => {
  const calls: [string, number][] = []
  show(
    <WheelPickerModal
      visible
      title="Language"
      data={['English', 'German', 'Czech']}
      selectedIndex={1}
      onChange={index => calls.push(['change', index])}
      onDone={index => calls.push(['done', index])}
    />,
  )
  press('wheelPickerSaveBtn')
  const wheel = screen.getByRole('listbox')
  // Nothing is laid out here, so a row counts as 1 pixel high and the offset equals the index.
  const scroll = (scrollTop: number) => fireEvent.scroll(wheel, { target: { scrollTop } })
  press('wheelPickerValue2')
  // Row 1 is only passed on the way to the tapped row 2, so Save still reports 2.
  scroll(1)
  press('wheelPickerSaveBtn')
  // A finger on the wheel gives up the tapped row, and from here on the offset decides again.
  fireEvent.pointerDown(wheel)
  scroll(0)
  press('wheelPickerSaveBtn')
  // Far beyond the end, which is held at the last index, 2.
  scroll(9999)
  press('wheelPickerSaveBtn')
  const saved = calls.filter(([event]) => event === 'change').map(([, index]) => index)
  // Four saves on the same wheel: it stays open after each, since visible never changes.
  expect(saved).toEqual([1, 2, 0, 2])
  expect(calls.slice(0, 2)).toEqual([
    ['change', 1],
    ['done', 1],
  ])
  expect(textOf('wheelPickerTitle')).toBe('Language')
})
