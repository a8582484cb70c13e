import { CommonActions, hasRoute, type Navigation } from '../../ui/navigation'

const ROUTE = 'CalibrationScreen'

export const hasCalibration = (): boolean => hasRoute(ROUTE)

/** The screen on which a tester's power meter is calibrated. */
export const openCalibration = (navigation: Navigation): void =>
  navigation.dispatch(CommonActions.navigate(ROUTE, { isPreProductionEnable: false }))
