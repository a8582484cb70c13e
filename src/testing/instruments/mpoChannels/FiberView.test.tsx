// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { mpoVflFrame, mpoVflOff } from '../../../packets/mpo'
import { phone, setUpPhone, show, wait } from '../../../ui/testFrame'
import { connectMpoTester } from '../mpoTesterFixture'
import { FiberView } from './FiberView'

setUpPhone()

test.each([
  [0, 100, true],
  [1, 5000, false],
  [1, 15_000, true],
])(
  'with the fault locator at %i, the other side is blamed for dark fibers within %i ms: %j',
  async (vflON, time, isBlamed) => {
    await connectMpoTester()
    phone.ble.respond('read 180A/770B', mpoVflFrame.encode({ ...mpoVflOff, vflON }))
    show(<FiberView />)
    await wait(time)
    expect(screen.queryByTestId('PopupModal') !== null).toBe(isBlamed)
  },
)
