import { AppVersion } from '../core/constants'
import { SUPPORT_EMAIL } from '../core/edition'
import { withoutSecrets } from '../core/secrets'
import { platform } from '../platform/platform'

interface CrashReport {
  errorMessage: string
  errorStack: string
  componentStack: string
}

const RULE = '='.repeat(24)
const section = (title: string): string[] => [RULE, title, RULE, '']

function composeBody({ errorMessage, errorStack, componentStack }: CrashReport): string {
  const { appBuild, system, systemVersion, brand, model } = platform.device
  return [
    '',
    'Hello Support Team,',
    '',
    'The application encountered an unexpected crash.',
    '',
    ...section('CRASH DETAILS'),
    'Error Message:',
    errorMessage,
    '',
    ...section('APP INFORMATION'),
    `App Version : ${AppVersion.VERSION}`,
    `Build Number: ${appBuild}`,
    '',
    ...section('DEVICE INFORMATION'),
    'Platform       : android',
    `System Name    : ${system}`,
    `System Version : ${systemVersion}`,
    `Device Brand   : ${brand}`,
    `Device Model   : ${model}`,
    '',
    ...section('TIMESTAMP'),
    new Date().toString(),
    '',
    ...section('STACK TRACE'),
    errorStack,
    '',
    ...section('COMPONENT STACK'),
    componentStack,
    '',
    '',
  ].join('\n')
}

const composeShortBody = ({ errorMessage, errorStack }: CrashReport): string =>
  [
    'The application encountered an unexpected crash.',
    '',
    'Error Message:',
    errorMessage,
    '',
    'Stack Trace:',
    errorStack,
  ].join('\n')

/** Hands the report to the user's mail app; false when there is none. */
export async function sendCrashReportMail(report: CrashReport): Promise<boolean> {
  // Some mail apps refuse a long text.
  for (const body of [composeBody(report), composeShortBody(report)]) {
    try {
      const letter = {
        to: SUPPORT_EMAIL,
        subject: 'App Crash Report',
        body: withoutSecrets(body),
      }
      if (await platform.mail.compose(letter)) return true
    } catch (error) {
      console.warn('The crash report could not be handed to a mail app', error)
    }
  }
  return false
}
