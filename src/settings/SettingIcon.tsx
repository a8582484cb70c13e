import {
  AppWindow,
  Barcode,
  Battery,
  CalendarCheck,
  CircleArrowUp,
  CircleHelp,
  CloudDownload,
  Cpu,
  Crosshair,
  Database,
  Download,
  Factory,
  FileSpreadsheet,
  FileText,
  FolderSync,
  Globe,
  type IconNode,
  Image,
  LifeBuoy,
  ListTree,
  MonitorPlay,
  PlugZap,
  Printer,
  Repeat,
  RotateCcw,
  Router,
  Ruler,
  Save,
  SlidersHorizontal,
  SquareActivity,
  Tag,
  Trash2,
  TriangleAlert,
  Volume2,
  Wrench,
} from 'lucide'
import { createElement } from 'react'
import { screenScale } from '../ui/theme'

const icons = {
  DemoMode: MonitorPlay,
  Sound: Volume2,
  DeviceState: SquareActivity,
  CloudSync: FolderSync,
  RecycleBin: Trash2,
  AutoSave: Save,
  AutoTestOnConnect: PlugZap,
  ImportCables: Download,
  Printer,
  Units: Ruler,
  CompanyLogo: Image,
  SerialNumber: Barcode,
  MpoRole: Router,
  HardwareVersion: Cpu,
  FirmwareVersion: AppWindow,
  CalibrationDate: CalendarCheck,
  Calibration: Crosshair,
  FirmwareUpdate: CircleArrowUp,
  FactoryMenu: Factory,
  ContinuousTest: Repeat,
  TesterData: ListTree,
  ConfigureTester: Wrench,
  ExportCsv: FileSpreadsheet,
  TechnicalParameters: SlidersHorizontal,
  Battery,
  Version: Tag,
  AvailableFirmware: CloudDownload,
  Language: Globe,
  Log: FileText,
  AppStorage: Database,
  ResetApp: RotateCcw,
  AboutUs: LifeBuoy,
  ReportIssue: TriangleAlert,
  HelpMenu: CircleHelp,
} satisfies Record<string, IconNode>

export type SettingIconName = keyof typeof icons

interface SettingIconProps {
  name: SettingIconName
  size?: number
  color?: string
}

export function SettingIcon({ name, size = 22, color = '#1477BE' }: SettingIconProps) {
  const length = screenScale(size)
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 24 24"
      fill="none"
      stroke={color}
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ width: length, height: length, pointerEvents: 'none' }}
    >
      {icons[name].map(([tag, attributes], index) =>
        createElement(tag, { key: index, ...attributes }),
      )}
    </svg>
  )
}
