// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { ToastService } from '../../core/toastService'
import { findPrinter, LabelPrinterService } from '../../drivers/labelPrinterService'
import { createLabelPrinter, type FoundPrinter } from '../../platform/labelPrinter'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import PrinterSetupScreen from './PrinterSetupScreen'

setUpPhone()
const found: FoundPrinter = {
  ipAddress: '10.0.0.2',
  macAddress: 'AA:02',
  modelName: 'PT-1',
  currentBatteryPercentage: 3,
  maxBatteryPercentage: 4,
}
let toasts: string[]

beforeEach(() => {
  toasts = []
  ToastService.setToastRef(text => toasts.push(text))
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { Name: 'MM-7' }))
  phone.labelPrinter.printers = [found]
})

async function open(): Promise<void> {
  const empty = { load: async () => ({ default: () => null }) }
  const routes = {
    NewHomeScreen: empty,
    SettingScreen: empty,
    PrinterSetupScreen: { load: async () => ({ default: PrinterSetupScreen }) },
  }
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(0)
  navigationRef.navigate('SettingScreen')
  navigationRef.navigate('PrinterSetupScreen')
  await wait(0)
}

test('a printer is found, connected and let go, even when it is off by then', async () => {
  await open()
  press('PrinterRow')
  await wait(0)
  expect([toasts, getActiveRouteName()]).toEqual([['PT-1 Connected successfully'], 'SettingScreen'])
  expect(findPrinter()).toBe('10.0.0.2')

  navigationRef.navigate('PrinterSetupScreen')
  await wait(0)
  expect(textOf('ConnectedPrinter')).toBe('PT-1')
  phone.labelPrinter.isReachable = false
  press('DisconnectPrinter')
  press('errOkBtn')
  await wait(0)
  expect(textOf('ConnectedPrinter')).toBe('No Printer Connected')
  expect([findPrinter(), phone.labelPrinter.disconnected]).toEqual([undefined, ['10.0.0.2']])
  expect(CurrentDeviceInfo.Name).toBe('MM-7')
})

test('a printer that does not answer is not taken for connected', async () => {
  await open()
  phone.labelPrinter.isReachable = false
  press('PrinterRow')
  await wait(0)
  expect(textOf('PopupModal')).toContain('Cannot connect printer.')
  expect(findPrinter()).toBeUndefined()
})

test('who leaves while a printer is connected is not taken further back', async () => {
  let answer = () => {}
  phone.labelPrinter.getBatteryInfo = () => new Promise<void>(resolve => (answer = resolve))
  await open()
  press('PrinterRow')
  press('BackBtnClick')
  await wait(0)
  answer()
  await wait(0)
  expect([getActiveRouteName(), findPrinter()]).toEqual(['SettingScreen', '10.0.0.2'])
})

test('one search at a time: who asks meanwhile gets its answer, a failure too', async () => {
  const searches: { seconds: number; end: (answer: FoundPrinter[] | Error) => void }[] = []
  phone.labelPrinter.startWiFiPrinterSearch = seconds =>
    new Promise((resolve, reject) => {
      const end = (answer: FoundPrinter[] | Error) =>
        answer instanceof Error ? reject(answer) : resolve(answer)
      searches.push({ seconds, end })
    })
  const both = () => [
    LabelPrinterService.startWiFiPrinterSearch(7),
    LabelPrinterService.startWiFiPrinterSearch(),
  ]
  const failing = Promise.allSettled(both())
  searches[0]!.end(new Error('No Wi-Fi'))
  expect((await failing).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  const finding = Promise.all(both())
  searches[1]!.end([found])
  expect(await finding).toEqual([[found], [found]])
  void LabelPrinterService.startWiFiPrinterSearch()
  expect(searches.map(({ seconds }) => seconds)).toEqual([7, 7, 10])
  searches[2]!.end([])
})

test('an app that cannot print yet says so, and looks for no printers', async () => {
  phone.labelPrinter.hasModule = false
  const search = vi.spyOn(phone.labelPrinter, 'startWiFiPrinterSearch')
  await open()
  expect(textOf('PrinterSetupScreen')).toContain('Label printing is not available yet.')
  expect(search).not.toHaveBeenCalled()
})

test('without the phone module each call says so', async () => {
  const printer = createLabelPrinter()
  const calls = [
    printer.startWiFiPrinterSearch(7),
    printer.printLabel('10.0.0.2', 'A-0001'),
    printer.getBatteryInfo('10.0.0.2'),
    printer.disconnectPrinter('10.0.0.2'),
  ]
  for (const call of calls) {
    await expect(call).rejects.toThrow(
      /^The native module 'BrotherPrintModule' is not available\.\nAndroid: /,
    )
  }
})
