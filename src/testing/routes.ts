import type { ConnectionType } from '../core/constants'
import { CommonActions, type Routes } from '../ui/navigation'

interface FromCamera {
  /** Lines of text read from a photo of the cable's label. */
  scannedLabels?: readonly string[]
  /** The user comes back, and has not asked for a test. */
  skipAutoStartOnFocus?: boolean
}

/** Each shows the label of the next test. */
export type LabellingScreen = 'Home_AutoTest' | 'SimplexFiberCableScreen'

/** The parameters of the screens on which cables are tested. */
declare module '../ui/navigation' {
  interface Routes {
    Home_AutoTest:
      | (FromCamera & {
          triggerContinuousAutoTest?: boolean
          /** Tests the next cable at once. */
          newTest?: boolean
        })
      | undefined
    SimplexFiberCableScreen: (FromCamera & { cableId?: string }) | undefined
    SetReference: { isMainStartedSetRef?: boolean } | undefined
    TestScreen:
      | (FromCamera & {
          cableId?: string
          trcMode?: boolean
          isPoETestMode?: boolean
          startedFromRemote?: boolean
          expectedConnectionType?: ConnectionType
        })
      | undefined
    AutoTestProgressScreen:
      | { cableId?: string; trcMode?: boolean; isReferenceWaived?: boolean }
      | undefined
    SummaryAutoTest: { cableId?: string; trcMode?: boolean } | undefined
  }
}

/** To the test hub, and nowhere back from there. */
export const toHub = (params?: Routes['Home_AutoTest']) =>
  CommonActions.reset({ index: 0, routes: [{ name: 'Home_AutoTest', params }] })
