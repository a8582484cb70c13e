import { cleanup } from '@testing-library/react'
import type { ComponentType } from 'react'
import { afterEach, beforeEach } from 'vitest'
import { copperAnswers } from '../../ble/scriptedCopperTester'
import { fiberAnswers } from '../../ble/scriptedFiberTester'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { ToastService } from '../../core/toastService'
import { peripheral } from '../../tester/connectFixture'
import { watchTester } from '../../tester/testerContext'
import { CommonActions, navigationRef } from '../../ui/navigation'
import { type RouteTable, StackView } from '../../ui/StackView'
import { phone, setUpPhone, show, wait } from '../../ui/testFrame'
import { testPeripheral } from '../intake/connectDevice'
import type { ProductionTests } from './copperDocument'
import { setPreProductionTestInfo } from './fiberRanges'

const bounds = (name: string, lower: number, upper: number) =>
  Object.fromEntries(
    [850, 1300, 1310, 1550].flatMap(wavelength => [
      [`${name}_LR${wavelength}`, lower],
      [`${name}_UR${wavelength}`, upper],
    ]),
  )

const copperCable = (min: number, max: number) => ({
  length: { min, max },
  resistance: { min: 1, max: 20 },
})

/** What the maker's cloud knows. */
export const cloud = {
  configuration: {} as Record<string, unknown>,
  document: {} as ProductionTests,
  /** In place of an answer. */
  refusals: {} as Record<string, Response | undefined>,
  asked: [] as string[],
  /** The records that it has taken. */
  uploads: [] as unknown[],
}

function setUpCloud(): void {
  cloud.configuration = {
    deviceType: 'MM',
    ...bounds('autoTestShortLengthConfig', 1, 3),
    ...bounds('autoTestLongLengthConfig', 190, 210),
    ...bounds('autotestShortLossConfig', 0, 0.6),
    ...bounds('autotestLongLossConfig', 0, 0.8),
    ...bounds('setRefLossConfig', -36, -30),
    copper_test_ranges: {
      Tvk2: {
        calibration: { '0_ohm': { min: 1, max: 50 }, '200_ohm': { min: 1000, max: 2000 } },
        auto_test: copperCable(20, 30),
        auto_test_200: copperCable(180, 220),
      },
    },
    TestConfigs: { calibrationTest: ['Tvk2'], autoTest25m: ['Tvk2'], autoTest200m: ['Tvk2'] },
  }
  cloud.document = {
    test_results: [
      { test: 'charger_status', description: 'Charger', pass: true },
      { test: 'ports', pass: true },
    ],
    summary: { passed: 2, failed: 0, overall_status: 'PASS' },
  }
  cloud.refusals = {}
  cloud.asked = []
  cloud.uploads = []
  phone.http.server = async request => {
    const { pathname, search } = new URL(request.url)
    cloud.asked.push(pathname + search)
    const refusal = cloud.refusals[pathname]
    if (refusal) return refusal.clone()
    if (pathname === '/getConfigurations') return Response.json([cloud.configuration])
    if (pathname === '/getProductionTestJson') return Response.json({ jsonContent: cloud.document })
    cloud.uploads.push(await request.json())
    return Response.json({})
  }
}

const empty = { load: async () => ({ default: () => null }) }
let routes: RouteTable

export let toasts: string[]

/** Before each test of the file a cloud and no device. */
export function setUpStation(PreProdTestScreen: ComponentType): void {
  routes = {
    NewHomeScreen: empty,
    PreProdBleScanScreen: empty,
    PreProdTestScreen: { load: async () => ({ default: PreProdTestScreen }) },
  } as RouteTable
  setUpPhone()
  let endWatch: () => void
  beforeEach(() => {
    setCurrentSettingsInfo({ isSound: false })
    setCurrentDeviceInfo(new DeviceInfoModel())
    setPreProductionTestInfo({})
    setUpCloud()
    endWatch = watchTester()
    toasts = []
    ToastService.setToastRef(text => toasts.push(text))
  })
  afterEach(async () => {
    cleanup()
    // The queue of commands is one for all tests.
    await wait(60_000)
    endWatch()
  })
}

const devices = {
  fiber: { peripheral: peripheral('MM-7', 0, 62), answers: fiberAnswers },
  copper: { peripheral: peripheral('CII-0042', 5, 3), answers: copperAnswers },
}

/** Connects a new device and puts it on the bench. */
export async function openStation(
  kind: keyof typeof devices,
  changes: Record<string, number[]> = {},
): Promise<void> {
  const device = devices[kind]
  for (const [target, answer] of Object.entries({ ...device.answers, ...changes })) {
    phone.ble.respond(`read ${target}`, answer)
  }
  const connected = testPeripheral(device.peripheral)
  await wait(30_000)
  await connected
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(0)
  navigationRef.dispatch(CommonActions.navigate('PreProdBleScanScreen'))
  navigationRef.dispatch(CommonActions.navigate('PreProdTestScreen'))
  await wait(1000)
}
