// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { FirmwareFiles } from '../drivers/firmwareFiles'
import { navigationRef } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { press, setUpPhone, show, wait } from '../ui/testFrame'
import { MobileAppComponent } from './MobileAppComponent'

setUpPhone()
const shipped = { ...FirmwareFiles }
afterEach(() => void Object.assign(FirmwareFiles, shipped))

const NAME = 'AvailableFirmwareVersionScreen'
const home = { NewHomeScreen: { load: async () => ({ default: MobileAppComponent }) } }

async function listFirmware(): Promise<string[]> {
  const routes = { ...home, [NAME]: { load: async () => ({ default: () => null }) } }
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(0)
  press('AvailableFirmware')
  await wait(0)
  const { params } = navigationRef.getCurrentRoute() as unknown as {
    params: { firmwareEntries: { label: string; version: string }[] }
  }
  return params.firmwareEntries.map(({ label, version }) => `${label} ${version}`)
}

test('the screen of the firmware gets what the app carries for each tester', async () => {
  expect(await listFirmware()).toEqual([
    'Noxel 4.2.28/4.1.46',
    'Tavik-I 2.1.42',
    'Tavik-II 1.0.42',
    'Tavik-III 1.0.17',
    'MPO 4.2.28/1.0.17',
  ])
})

test('firmware without a readable version is left out', async () => {
  FirmwareFiles.Zip_NRF_FileName = 'Zerandis_BLE_Application.zip'
  expect(await listFirmware()).toEqual(['Tavik-I 2.1.42', 'Tavik-II 1.0.42', 'Tavik-III 1.0.17'])
})
