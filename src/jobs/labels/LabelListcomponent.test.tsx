// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../../core/current'
import { press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import { LabelListcomponent } from './LabelListcomponent'

setUpPhone()

test('who wants to print labels hears of a missing printer before he selects them', async () => {
  show(
    <LabelListcomponent optionalLabelData={['A-1']} clickOnLabel={() => {}} cancelBtn={() => {}} />,
  )
  // Gives the labels, which load asynchronously, time to arrive before anything is checked.
  await wait(100)
  // A clickOnLabel is passed, so the sheet opens for choosing, where a printer does not matter
  // yet.
  expect(screen.queryByTestId('NoPrinter')).toBeNull()
  press('ChoosePrintLabels')
  expect(textOf('NoPrinter')).toContain('No printers Connected.')
  const PrinterInfo = { IsConnected: true, IpAdress: '10.0.0.2' }
  // The new device info alone has to remove the remark; act lets that render finish first.
  act(() => setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo }))
  expect(screen.queryByTestId('NoPrinter')).toBeNull()
})
