import {
  CLIENT_APP,
  type ConnectionType,
  DeviceConfigurationType,
  JumperType,
} from '../../core/constants'
import { CurrentClient } from '../../core/current'
import { DeviceColors, FiberColors } from '../theme'
import DEBDDevice from './DEBDDevice'
import LBDevice from './LBDevice'
import UnknownDevice from './UnknownDevice'

export interface DeviceLayoutProps {
  /** 0 while it is not known how the testers are connected. */
  configurationType?: string | ConnectionType
  /** Drawn in place of `configurationType`. */
  overrideDeviceConfiguration?: string | ConnectionType
  /** F1 carries light away from the main tester, F2 back to it. */
  fiberConnection: { F1: boolean; F2: boolean }
  jumperMethod?: string
  fiberColor?: string
  borderColor?: string
  buttonColor?: string
  showDeviceLable?: boolean
  /** Draws both directions of a bi-directional test as one arrow. */
  showDEBDArrows?: boolean
}

const jumperCounts: Record<string, number | undefined> = {
  [JumperType.TWOJUMPER]: 1,
  [JumperType.THREEJUMPER]: 2,
}

const editionColor = (): string =>
  CurrentClient === CLIENT_APP.MARVEX ? DeviceColors.Qorvell : DeviceColors.Brolvik

/** How the testers are cabled, and which fibers are connected. It fills the box it is put into. */
export default function DeviceLayout({
  configurationType = DeviceConfigurationType.LL,
  overrideDeviceConfiguration,
  fiberConnection,
  jumperMethod = JumperType.ONEJUMPER,
  fiberColor = FiberColors.MM,
  borderColor = editionColor(),
  buttonColor,
  showDeviceLable = false,
  showDEBDArrows = false,
}: DeviceLayoutProps) {
  const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType
  const configuration = overrideDeviceConfiguration || configurationType
  const common = {
    fiberConnection,
    borderColor,
    buttonColor,
    fiberColor: fiberConnection.F1 || fiberConnection.F2 ? fiberColor : FiberColors.Gray,
    jumperCount: jumperCounts[jumperMethod] ?? 0,
  }
  if (configuration === LL) return <LBDevice {...common} />
  if (configuration === DEUD || configuration === DEBD || configuration === SIMPLEX) {
    return (
      <DEBDDevice
        {...common}
        isSimplex={configuration === SIMPLEX}
        showDeviceLable={showDeviceLable}
        showDEBDArrows={showDEBDArrows && configuration === DEBD}
      />
    )
  }
  return <UnknownDevice borderColor={borderColor} />
}
