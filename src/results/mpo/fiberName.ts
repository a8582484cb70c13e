import { strings } from '../../i18n/strings'

/** "Fiber 5" */
export const fiberName = (number: number | string): string =>
  `${strings.SummaryAutoTestScreen.INSPECTION_FIBER} ${number}`
