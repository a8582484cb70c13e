import { extractVersion, FirmwareFiles } from '../drivers/firmwareFiles'
import { strings } from '../i18n/strings'
import { useNavigation } from '../ui/navigation'
import { HorizontalSeparator } from '../ui/separators'
import { SettingOption } from './SettingOption'

type Image = keyof typeof FirmwareFiles
type Tester = 'NOXEL' | 'TAVIKLITE' | 'TAVIKLITEPLUS' | 'TAVIKPOE' | 'MPOSTM'

const testers: readonly [id: string, name: Tester, ...images: Image[]][] = [
  ['Noxel', 'NOXEL', 'Zip_NRF_FileName', 'Bin_STM_FileName'],
  ['TavikLite', 'TAVIKLITE', 'TVK_Lite_BIN_STM_FileName'],
  ['TavikLitePlus', 'TAVIKLITEPLUS', 'TVK_BIN_STM_FileName'],
  ['TavikPoE', 'TAVIKPOE', 'TVK_PoE_BIN_STM_FileName'],
  ['MPO', 'MPOSTM', 'Zip_NRF_FileName', 'MPO_STM_FileName'],
]

interface FirmwareEntry {
  id: string
  label: string
  /** That of the radio first, where it has its own. */
  version: string
}

/** What the app carries for each kind of tester; one without a readable version is left out. */
const listCarriedFirmware = (): FirmwareEntry[] =>
  testers.flatMap(([id, name, ...images]) => {
    const versions = images.map(image => extractVersion(FirmwareFiles[image]))
    if (versions.includes(null)) return []
    return { id, label: strings.MobileAppComponent[name], version: versions.join('/') }
  })

export function AvailableFirmware() {
  const navigation = useNavigation()
  const title = strings.MobileAppComponent.AVAILABLEFIRMWAREVERSION
  const open = () => {
    const params = { title, firmwareEntries: listCarriedFirmware() }
    navigation.navigate('AvailableFirmwareVersionScreen', params)
  }
  return (
    <>
      <SettingOption
        label={title}
        icon="AvailableFirmware"
        callback={open}
        testId="AvailableFirmware"
      />
      <HorizontalSeparator />
    </>
  )
}
