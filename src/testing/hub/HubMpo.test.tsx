// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { setCurrentDeviceInfo, setSetRefDetailInfo, setWiremapInfo } from '../../core/current'
import { DeviceInfoModel, type MPOFiberEntry } from '../../core/records'
import { store } from '../../core/store'
import { press, setUpPhone, show } from '../../ui/testFrame'
import { MpoTools } from './HubMpo'
import { TestHub } from './testHub'

setUpPhone()

/** One fiber between the connected tester and the given one. */
const linkTo = (SerialNumber: string): MPOFiberEntry[] => [
  {
    rawData: { main: { fiber_count: 1 }, remote: { fiber_count: 1, deviceData: { SerialNumber } } },
    NearMeasurement: { TimeStamp: 1_700_000_000_000 },
  },
]

test('a reference that was taken with another far tester does not count as done', () => {
  const tester = { IsConnected: true, MPOTesterON: true }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), tester))
  store.dispatch({ type: 'SET_DEVICEID', payload: 'A' })
  setSetRefDetailInfo({ A: linkTo('9690001') })
  setWiremapInfo(linkTo('9690002'))
  show(<MpoTools hub={new TestHub(() => {})} />)
  press('btnTools')
  expect(screen.queryByTestId('LastSetReference')).toBeNull()
  act(() => setWiremapInfo(linkTo('9690001')))
  screen.getByTestId('LastSetReference')
})
