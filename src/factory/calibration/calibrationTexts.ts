import { CurrentProfile } from '../../core/currentProfile'
import { getResolvedFiberDeviceType } from '../../core/kinds'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import type { CalibratedDevice } from './calibratedDevice'
import type { Step } from './fiberCalibration'

/** What a step is called: automotive testers have other wavelengths behind the first two names. */
export function nameOf(step: Step, { record }: CalibratedDevice): string {
  const texts = strings.CalibrationScreen
  const [first, second] = getResolvedFiberDeviceType({
    deviceType: record.FiberDeviceType,
    profileType: CurrentProfile.ProfileType,
  })
  const names: Record<Step, string> = {
    dark: texts.DARKVOLTAGE,
    850: formatString(texts.W850, first),
    1300: formatString(texts.W1300, second),
    1310: texts.W1310,
    1550: texts.W1550,
  }
  return names[step]
}

/** Some languages have the mark within the text. */
export const toQuestion = (text: string, object = ''): string =>
  /[?？]\s*$/.test(text) ? text + object : `${text}${object} ?`

interface Question {
  title: string
  text?: string
}

/** What the operator reads before a step: a question, or how a new tester is prepared for it. */
export function questionOf(step: Step, device: CalibratedDevice): Question {
  const texts = strings.CalibrationScreen
  const name = nameOf(step, device)
  if (device.bench === 'connected') {
    return { title: toQuestion(texts.AREYOUSUREYOUWANTTOCALIBRATE, name) }
  }
  const instructions: Record<Step, readonly [title: string, text: string]> = {
    dark: [texts.DARKVOLTAGEALERTTITLE, texts.DARKVOLTAGEALERT],
    850: [texts.CALIBRATIONALERT_850TITLE, texts.CALIBRATIONALERT_850],
    1300: [texts.CALIBRATIONALERT_1300TITLE, texts.CALIBRATIONALERT_1300],
    1310: [texts.CALIBRATIONALERT_1310TITLE, texts.CALIBRATIONALERT_1310],
    1550: [texts.CALIBRATIONALERT_1550TITLE, texts.CALIBRATIONALERT_1550],
  }
  const [title, text] = instructions[step]
  return { title: formatString(title, name), text: formatString(text, name) }
}
