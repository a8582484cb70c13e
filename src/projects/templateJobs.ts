// What new jobs begin with, and the jobs of a new app.
import {
  DeviceConfigurationType,
  isMPOFeatureEnabled,
  JumperType,
  Polarities,
  ProfileLimit_Type,
  ProfileType,
  TestOptionDetails,
  TestOptionType,
} from '../core/constants'
import { LabelInfo } from '../core/current'
import { deepCopy } from '../core/json'
import { Name } from '../core/names'
import { type CabelModel, type LimitModel, ProjectProfileModel } from '../core/records'
import { DEFAULT_CAPACITANCE_PER_METER, DEFAULT_PAIR_CONFIG } from '../drivers/copperPairs'
import { LimitRepo } from '../repositories/limitRepo'

const { CreatedOn, ...firstLabels } = LabelInfo
const REFRACTIVE_INDEX = 1.492537313

// Members stand in the order in which job files hold them.

const identity = (name: string, type: ProfileType, ProfileId?: number) => ({
  Id: '',
  jobModificationTime: 0,
  ProfileName: name,
  ProfileType: type,
  ...(ProfileId && { ProfileId }),
  Operator: 'Default',
  OperatorDetails: { userName: 'Default', email: '' },
})

const builtOn = new Date()

const projectAndLabels = () => ({
  Project: { Id: 1, Name: Name.DefaultProjectName, CreatedOn: builtOn },
  LabelScheme: { ...firstLabels },
})

const ownership = () => ({
  IsLocal: true,
  LastSyncedOn: null,
  OrganizationId: 0,
  // Holds only where an owner or a manager makes the job in a synchronised project.
  IsLock: true,
  ProjectId: 1,
  createdBy: '',
  companyLogoURI: '',
})

const fibers = {
  multimode: {
    Name: 'MultiMode OM4',
    Manufacture: 'Generic MMF',
    PerformanceGrade: 'OM4',
    loss: 0,
  },
  singleMode: {
    Name: 'SingleMode OS2',
    Manufacture: 'Generic SMF',
    PerformanceGrade: 'OS2',
    loss: -1,
  },
} as const

const fiberCable = (fiber: keyof typeof fibers, CableType: ProfileType): CabelModel => {
  const { loss, ...cable } = fibers[fiber]
  return {
    ...cable,
    CableType,
    RefractiveIndex1: REFRACTIVE_INDEX,
    RefractiveIndex2: REFRACTIVE_INDEX,
    LongLoss: loss,
    ShortLoss: loss,
    CableId: firstLabels.Start,
  }
}

interface FiberTemplate {
  name: string
  type: ProfileType
  ProfileId?: number
  fiber: keyof typeof fibers
  /** The job type that cable, connector and limit belong to. */
  family: ProfileType
  /** A TIA certification limit of the master data, which has its losses. */
  limit: string
  labels?: TestOptionDetails
  limitExtras?: Partial<LimitModel>
  extras?: Partial<ProjectProfileModel>
}

function fiberTemplate(template: FiberTemplate): ProjectProfileModel {
  const { name, type, ProfileId, fiber, family, limit, labels, limitExtras, extras } = template
  const Cable = fiberCable(fiber, family)
  return Object.assign(new ProjectProfileModel(), {
    ...identity(name, type, ProfileId),
    Configuration: DeviceConfigurationType.DEUD,
    JumperMethod: JumperType.ONEJUMPER,
    TestOption: TestOptionType.DUPLEXFIBER_SAMEID,
    TestOptionDetails: labels ?? TestOptionDetails.APPEND_1_2,
    ...projectAndLabels(),
    Cable,
    Connector: {
      Name: 'LC',
      Manufacture: 'Generic',
      CableType: 'LC',
      PerformanceGrade: fiber === 'multimode' ? 'MM' : 'SM',
      ProfileType: family,
    },
    Limit: {
      Name: limit,
      Standard: 'TIA',
      Type: Cable.PerformanceGrade,
      ProfileType: family,
      ...limitExtras,
    },
    ProfileLimit: {
      NoOfEndConnector: 2,
      NoOfAdaptor: 0,
      NoOfSplice: 0,
      Type: ProfileLimit_Type.Certification,
    },
    ...extras,
    ...ownership(),
  })
}

const MPO_FIBERS = 16

/**
 * The jobs that every new job and project begins as. They are shared: take a copy before you change
 * anything.
 */
export const DefaultProfiles = {
  FiberSMProfile: fiberTemplate({
    name: Name.DefaultSMProfileName,
    type: ProfileType.SMF,
    fiber: 'singleMode',
    family: ProfileType.SMF,
    limit: 'TIA-568.3-E SingleMode ISP STD Grade',
  }),
  FiberMMProfile: fiberTemplate({
    name: Name.DefaultMMProfileName,
    type: ProfileType.MMF,
    ProfileId: 1,
    fiber: 'multimode',
    family: ProfileType.MMF,
    limit: 'TIA-568.3-E MultiMode REF Grade',
  }),
  FiberATProfile: fiberTemplate({
    name: Name.DefaultATProfileName,
    type: ProfileType.ATF,
    ProfileId: 1,
    fiber: 'multimode',
    family: ProfileType.MMF,
    limit: 'TIA-568-C.3 MultiMode STD Grade',
  }),
  CopperProfile: Object.assign(new ProjectProfileModel(), {
    ...identity(Name.DefaultCopperProfileName, ProfileType.LPCU),
    TestOption: TestOptionType.CU_T568A,
    ...projectAndLabels(),
    Cable: {
      Name: 'CAT 6A UTP',
      Manufacture: 'Generic',
      PerformanceGrade: 'CAT6A',
      CableType: 'UTP',
      CableId: firstLabels.Start,
      NVP: 68,
      Shielded: 'Unshielded',
      Impedance: 100,
      NoOfPairs: '4',
      PairCombinations: '12  36  45  78',
    },
    Connector: {
      Name: 'Generic CAT 6A',
      Manufacture: 'Generic',
      CableType: 'Generic CAT 6A',
      PerformanceGrade: 'CU',
      ProfileType: ProfileType.LPCU,
    },
    Limit: {
      ProfileType: ProfileType.LPCU,
      // Ohms and metres.
      Resistance: '25',
      Length: '120',
      isLengthEnabled: true,
      isResistanceEnabled: true,
    } as LimitModel,
    ...ownership(),
    LengthConstants: Object.fromEntries(
      DEFAULT_PAIR_CONFIG.map(({ id }) => [id, DEFAULT_CAPACITANCE_PER_METER]),
    ),
  }),
  FiberMPOProfile: fiberTemplate({
    name: Name.DefaultMPOProfileName,
    type: ProfileType.MPOF,
    ProfileId: 1,
    fiber: 'singleMode',
    family: ProfileType.MPOF,
    limit: 'TIA-568.3-E SingleMode ISP STD Grade',
    labels: TestOptionDetails.SEQUENTIAL_LId,
    limitExtras: {
      isMPOLengthLimitEnabled: false,
      MPOLengthLimit: '',
      isMPODelayLimitEnabled: false,
      MPODelayLimit: '',
      isMPODelaySkewLimitEnabled: false,
      MPODelaySkewLimit: '',
    },
    extras: {
      adapterType: MPO_FIBERS,
      fiberCount: MPO_FIBERS,
      polarityType: Polarities.POLARITY_A,
      wiremapConfiguration: Array.from({ length: MPO_FIBERS }, (_, i) => ({
        main: i + 1,
        remote: i + 1,
      })),
      customWiremap: [],
      learnConfigurationSupported: false,
    },
  }),
} satisfies Record<string, ProjectProfileModel>

const { FiberSMProfile, FiberMMProfile, FiberATProfile, CopperProfile, FiberMPOProfile } =
  DefaultProfiles

/** The jobs of the project "Local Default", in the order in which they are made. */
export const defaultJobs: readonly ProjectProfileModel[] = [
  FiberMMProfile,
  FiberSMProfile,
  FiberATProfile,
  CopperProfile,
  ...(isMPOFeatureEnabled ? [FiberMPOProfile] : []),
]

export const templateOfType: Partial<Record<ProfileType, ProjectProfileModel>> = {
  [ProfileType.MMF]: FiberMMProfile,
  [ProfileType.SMF]: FiberSMProfile,
  [ProfileType.ATF]: FiberATProfile,
  [ProfileType.LCU]: CopperProfile,
  [ProfileType.LPCU]: CopperProfile,
  [ProfileType.MPOF]: FiberMPOProfile,
}

/** For tests: a copy of the template for jobs of a type; nothing when the type has none. */
export const copyTemplateJob = (type: ProfileType): ProjectProfileModel | undefined =>
  deepCopy(templateOfType[type])

// Limits of the templates

export const lossFields = [
  'EndAdapterLoss',
  'AdapterLoss',
  'SpliceLoss',
  'LongLoss',
  'ShortLoss',
] as const

export const hasLosses = (limit: LimitModel): boolean =>
  lossFields.every(field => {
    const loss = limit[field]
    return typeof loss === 'number' && Number.isFinite(loss) && loss >= 0
  })

/** Gives each fiber template its limit. When one is missing or incomplete, no template changes. */
export function applyDefaultFiberCertificationLimits(limits: readonly LimitModel[]): void {
  const templates = [FiberMMProfile, FiberSMProfile, FiberATProfile, FiberMPOProfile]
  const found = templates.map(({ Limit, Cable }) => {
    const limit = limits.find(
      ({ Name, Standard, Type }) =>
        Name === Limit.Name && Standard === Limit.Standard && Type === Cable.PerformanceGrade,
    )
    if (limit && hasLosses(limit)) return limit
    throw new Error(
      `Missing or invalid default certification limit: ${Limit.Name} (${Cable.PerformanceGrade})`,
    )
  })
  templates.forEach(({ Limit }, i) => {
    Object.assign(Limit, found[i], { ProfileType: Limit.ProfileType })
  })
}

/** Must have ended before a template is used. Limits that the user added do not count. */
export async function initializeDefaultFiberLimits(): Promise<void> {
  applyDefaultFiberCertificationLimits(await LimitRepo.getCertificationMasterData())
}

/** A copy of a template. It rejects as long as the master data do not give its limit. */
export async function createFromTemplate(
  template: ProjectProfileModel,
): Promise<ProjectProfileModel> {
  const hasLimit = !template.Limit.Standard || hasLosses(template.Limit)
  if (!hasLimit) await initializeDefaultFiberLimits()
  return deepCopy(template)
}
