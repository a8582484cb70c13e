import type { ConnectionType } from '../core/constants'

/** A picture taken for reading labels from it. */
interface CapturedPhoto {
  path: string
  width: number
  height: number
  isRawPhoto?: boolean
}

/** The parameters of the screens on which cables are tested. */
declare module '../ui/navigation' {
  interface Routes {
    Home_AutoTest: { triggerContinuousAutoTest?: boolean } | undefined
    SetReference: { isMainStartedSetRef?: boolean } | undefined
    TestScreen:
      | {
          cableId?: string
          trcMode?: boolean
          isPoETestMode?: boolean
          skipAutoStartOnFocus?: boolean
          capturedPhoto?: CapturedPhoto
          reopenSaveAs?: boolean
          startedFromRemote?: boolean
          expectedConnectionType?: ConnectionType
        }
      | undefined
  }
}
