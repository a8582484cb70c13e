// What an inspection is about, and what its views hand to each other.
import type { ProjectProfileModel } from '../core/records'
import type { InspectionRecord } from '../storage/inspectionSets'
import type { JobType } from './carriedLimit'
import type { AUTO_DETECT, Profile, SmTable } from './limitChoices'

/** The label whose end faces are looked at. */
export interface InspectedLabel {
  project?: string
  job?: string
  label?: string
  /** The job itself, as it was when the inspection began: it may get another name or be thrown away. */
  testedJob?: ProjectProfileModel
  /** Missing for jobs of another kind. */
  jobType?: Exclude<JobType, 'UNKNOWN'>
}

/** Which of its end faces, and how it is judged. */
interface InspectedEnd {
  /** 1 or 2. */
  fiberNo: number
  /** 1 or 2. */
  fiberEnd: number
  smTable: SmTable
}

declare module '../ui/navigation' {
  interface Routes {
    FiberInspection: (InspectedLabel & Partial<InspectedEnd> & { demoMode?: boolean }) | undefined
  }
}

export interface AnalysisOptions extends Partial<InspectedEnd> {
  forcedProfile?: Profile | typeof AUTO_DETECT
  probeSsid?: string
  /** Decides where the core of the fiber doesn't show. */
  jobType?: InspectedLabel['jobType']
}

/** Takes a JPEG file in Base64, and never rejects. Without a record it has failed. */
export type AnalyzeFrame = (
  frame: string,
  options?: AnalysisOptions,
) => Promise<{ record?: InspectionRecord; advisory?: string; error?: string }>

/** An end face that was analysed and is not saved yet. */
export interface AnalysedEndFace {
  /** The picture in which it was found: a JPEG file in Base64. */
  frameBase64: string
  record: InspectionRecord
  /** What the user should know beside the verdict. */
  advisory?: string
  /** The network of the probe that took the picture, where the phone can tell. */
  probeSsid?: string
}

/** Lies over the live picture until the user goes back to it. */
export interface LiveResultProps extends InspectedLabel, InspectedEnd, AnalysedEndFace {
  onSaveFailed: () => void
  onRetake: () => void
  onHome: () => void
}
