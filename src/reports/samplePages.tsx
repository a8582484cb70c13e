// Fiber results as testers give them, for trying out and measuring what is made of report pages.
import { DeviceConfigurationType, FiberDeviceType, Status } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { SetRefrenceModel, type TestResultModel } from '../core/records'
import { generateMPOSummaryPDF } from './mpo/MpoPages'
import { toDocument } from './page'
import { FiberPage } from './pages/FiberPage'
import { fiberResult, mpoFiber, mpoResult, tester } from './resultFixtures'
import { reportStyles } from './styles'

const LOGO =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" width="64" height="64"%3E%3Crect width="64" height="64" rx="16" fill="%23174D6C"/%3E%3C/svg%3E'

/** Texts that stand in the sample pages in place of the usual ones. */
interface SampleTexts {
  project?: string
  job?: string
  operator?: string
  label?: string
}

const identity = (ending: number) => ({
  Serial_Number: `M2408${ending}`,
  STM_Version: '4.1.12',
  NRF_Version: '2.0.7',
  HardWare_Version: '3.2',
  Calibration_Date: new Date(2024, 10, 4, 9, 30).getTime() / 1000,
})

/** A result in both directions; no two are the same. */
export function sampleResult(
  index: number,
  { operator = 'A. Technician', label }: SampleTexts = {},
): TestResultModel {
  const detail = (row: number) => {
    const loss = ((index * 7 + row * 13) % 190) / 100
    return { TestResult: Status.PASS, LossData: loss, Limit: '2.05', Margin: 2.05 - loss }
  }
  const { ProjectProfileDetail: job, ...result } = fiberResult()
  return {
    ...result,
    TestStatus: index % 9 === 8 ? Status.FAIL : Status.PASS,
    Length: 100 + index,
    Delay: 490 + index,
    AppVersion: '5.0.19',
    ProjectProfileDetail: {
      ...job,
      Configuration: DeviceConfigurationType.DEBD,
      Operator: operator,
      Cable: {
        ...job.Cable,
        RefractiveIndex2: 1.477,
        CableId: label ?? `BLDG-A.01.${String(index).padStart(3, '0')}`,
      },
    },
    DeviceInfoDetail: tester(FiberDeviceType.MM, { Model: 'Noxel MultiMode' }),
    MainDeviceData: identity(index),
    RemoteDeviceData: identity(index + 1),
    SetRefDetail: Object.assign(new SetRefrenceModel(), {
      NearMeasurement: { DateTimeSetRef: new Date(2025, 2, 5, 8).toISOString() },
    }),
    LocationDetail: { Latitude: 48.1371, Longitude: 11.5754 },
    F1Short_MR_TestDetail: detail(0),
    F2Short_RM_TestDetail: detail(1),
    F11Short_MR_TestDetail: detail(2),
    F22Short_RM_TestDetail: detail(3),
    F1Long_MR_TestDetail: detail(4),
    F2Long_RM_TestDetail: detail(5),
    F11Long_MR_TestDetail: detail(6),
    F22Long_RM_TestDetail: detail(7),
    F1RemoteRefPower: `-20.${10 + (index % 90)}`,
    F2RemoteRefPower: `-21.${10 + (index % 90)}`,
  }
}

const PRINTED_AT = new Date(2025, 2, 7, 15).getTime()

/** The result of an MPO cable with so many fibers. */
export const sampleMpoDocument = (fibers: number): string =>
  generateMPOSummaryPDF(
    mpoResult(Array.from({ length: fibers }, (_, index) => mpoFiber(index + 1))),
    {
      projectName: 'City Hospital',
      profileName: 'Riser 1',
      profileContent: CurrentProfile,
      pageSize: 'A4',
      logo: LOGO,
      printedAt: PRINTED_AT,
    },
  )

/** So many sample pages as one document. */
export function sampleDocument(
  count: number,
  { project = 'City Hospital', job = 'Riser 1', ...texts }: SampleTexts = {},
  first = 0,
): string {
  const report = {
    projectName: project,
    profileName: job,
    logo: LOGO,
    printedAt: PRINTED_AT,
  }
  return toDocument(
    Array.from({ length: count }, (_, index) => (
      <FiberPage key={index} report={report} result={sampleResult(first + index, texts)} />
    )),
    reportStyles('A4', 'MMF'),
  )
}
