import { CopperDeviceType, FiberDeviceType } from '../core/constants'
import { mpoCalibrationCharacteristic } from '../packets/calibration'
import type { BleCharacteristic, BlePeripheral, BleServices } from '../platform/bleCentral'

interface DemoTester {
  address: string
  name: string
  typeCode: FiberDeviceType | CopperDeviceType
  rssi: number
  /** What it is called once connected. */
  connectedName: string
  connectedRssi: number
  serialNumber: string
  hardwareVersion: string
  /** Of radio and measurement processor. Simulated fiber testers answer a number here. */
  firmwareVersion: string | number
  tiaGain: number
}

const fiberIdentity = { connectedRssi: -58, hardwareVersion: '1.2.02', tiaGain: 1240 }
const copperIdentity = { connectedRssi: -50, hardwareVersion: '2.7.00', tiaGain: 40200 }

/** In the order in which they are found. */
export const DEMO_TESTERS: readonly DemoTester[] = [
  {
    ...fiberIdentity,
    address: 'AA:10:0B:FC:7A:9E',
    name: 'MM-demo-tester',
    typeCode: FiberDeviceType.MM,
    rssi: -74,
    connectedName: 'ASFTMM-15',
    serialNumber: 'M10201',
    firmwareVersion: 1.2,
  },
  {
    ...fiberIdentity,
    address: 'AB:10:0B:FC:7A:9E',
    name: 'SM-demo-tester',
    typeCode: FiberDeviceType.SM,
    rssi: -60,
    connectedName: 'ASFTSM-15',
    serialNumber: 'S10201',
    firmwareVersion: 1.2,
  },
  {
    ...copperIdentity,
    address: 'AC:10:0B:FC:7A:9E',
    name: 'CU-demo-tester',
    typeCode: CopperDeviceType.COPPER_LITE_PLUS,
    rssi: -50,
    connectedName: 'CU-demo-tester',
    serialNumber: 'Cu10201',
    firmwareVersion: '2.7.00',
  },
  {
    ...fiberIdentity,
    address: 'AD:10:0B:FC:7A:9E',
    name: 'AT-demo-tester',
    typeCode: FiberDeviceType.AT,
    rssi: -74,
    connectedName: 'ASFTAT-15',
    serialNumber: 'M10201',
    firmwareVersion: 1.2,
  },
  {
    ...fiberIdentity,
    address: 'AE:10:0B:FC:7A:9E',
    name: 'MPO-demo-tester',
    typeCode: FiberDeviceType.MPO,
    rssi: -70,
    connectedName: 'MPO-demo-tester',
    serialNumber: 'MP10201',
    hardwareVersion: '1.4.00',
    firmwareVersion: '1.4.00',
    tiaGain: 40200,
  },
  {
    ...copperIdentity,
    address: 'AF:10:0B:FC:7A:9E',
    name: 'CuPoE-demo-tester',
    typeCode: CopperDeviceType.COPPER_POE,
    rssi: -72,
    connectedName: 'CuPoE-demo-tester',
    serialNumber: 'CuPoE10201',
    firmwareVersion: '1.0.06',
  },
]

/** Fiber testers tell theirs in percent, copper testers in bars of four. */
export const demoCharge = { fiber: 89, copper: 3 }

export const findDemoTester = (address: string | null): DemoTester | undefined =>
  DEMO_TESTERS.find(tester => tester.address === address)

const isCopper = ({ typeCode }: DemoTester): boolean =>
  (Object.values(CopperDeviceType) as unknown[]).includes(typeCode)

const advertisedBytes = (tester: DemoTester): number[] =>
  isCopper(tester)
    ? [tester.typeCode, 3, demoCharge.copper]
    : [tester.typeCode, 174, demoCharge.fiber]

const advertising = (localName: string, tester: DemoTester): BlePeripheral['advertising'] => ({
  localName,
  serviceUUIDs: ['5500'],
  manufacturerData: { bytes: [255, ...advertisedBytes(tester)] },
})

export const discoverDemoTesters = (): BlePeripheral[] =>
  DEMO_TESTERS.map(tester => ({
    id: tester.address,
    name: tester.name,
    rssi: tester.rssi,
    advertising: advertising(tester.name, tester),
  }))

const characteristicsOf = (services: Record<string, string>): BleCharacteristic[] =>
  Object.entries(services).flatMap(([service, ids]) =>
    ids.split(' ').map(characteristic => ({ service, characteristic })),
  )

/** What a connected tester has tells the app what it can do: here all but a stored reference. */
const fiberCharacteristics = characteristicsOf({
  '1800': '2a00 2a01 2a04 2aa6',
  '1801': '2a05',
  fe59: '8ec90003-f315-4f60-9fb8-838830daea50',
  '180f': '9901 9904 9903 9902 9906 9908 9907 9905 9909 2a1a',
  '6600': '6601 6613 6634 6603 6604 6605 6606 6607 6641 6642 6643 6625 6622 6609 660a',
  '180a':
    '7711 2a25 2a28 2a29 2a27 7710 7721 7722 7723 7724 7730 7751 7752 7753 7754 7761 7762 7763 7764 7703 7704 7705 7707 7706 770b',
  '8800': '8815 8804 8805 8806 8807 8808 8809 880a 880b 8820',
})
/** A calibration for each channel, beside what other fiber testers have. */
const mpoCharacteristics = [
  ...fiberCharacteristics,
  ...Array.from({ length: 32 }, (_, index) => ({
    service: '180a',
    characteristic: mpoCalibrationCharacteristic(index + 1),
  })),
]
const copperCharacteristics = characteristicsOf({
  '180a': '2a28 7711 2a29 2a27 7732',
  '8800': '8820',
})

const characteristicsOfTester = (tester: DemoTester): BleCharacteristic[] => {
  if (isCopper(tester)) return copperCharacteristics
  return tester.typeCode === FiberDeviceType.MPO ? mpoCharacteristics : fiberCharacteristics
}

export function servicesOfDemoTester(address: string): BleServices | undefined {
  const tester = findDemoTester(address)
  return (
    tester && {
      id: address,
      name: tester.connectedName,
      rssi: tester.connectedRssi,
      advertising: advertising(tester.connectedName, tester),
      characteristics: characteristicsOfTester(tester),
    }
  )
}
