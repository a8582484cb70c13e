// An issue report: a letter to the support, with the log of the last days.
import { LogCategory } from '../../core/constants'
import { SUPPORT_EMAIL } from '../../core/edition'
import { logInfo, logWarning, messageOf } from '../../core/log'
import { LoggerManager } from '../../core/logger'
import { getFormattedDate } from '../../core/times'
import { strings } from '../../i18n/strings'
import type { Letter } from '../../platform/mail'
import { platform } from '../../platform/platform'
import type { ShareOutcome } from '../../platform/share'
import { zipOne } from '../../platform/zipOne'
import { writeDocument } from '../../repositories/documents'
import { logHeader, toLogLines } from './logTables'
import { getRecentLogs } from './recentLogs'

export interface Issue {
  name: string
  email: string
  description: string
}

export const noIssue: Issue = { name: '', email: '', description: '' }

const emailForm = /^[\w.+-]+@(?:[\w-]+\.)+[\w-]{2,63}$/

/** What is wrong with each field; an empty text where nothing is. */
export function checkIssue({ name, email, description }: Issue): Issue {
  const texts = strings.ReportIssue
  const isEmail = emailForm.test(email.trim())
  return {
    name: name.trim() ? '' : texts.NAME_REQUIRED,
    email: isEmail ? '' : email.trim() ? texts.INVALID_EMAIL : texts.EMAIL_REQUIRED,
    description: description.trim() ? '' : texts.DESCRIPTION_REQUIRED,
  }
}

const PREFIX = 'reportIssueAppLog_'
const OLD_MS = 24 * 60 * 60 * 1000

/** What earlier reports have left; a letter that is still a draft may need the youngest. */
export async function cleanupOldReportIssueZips(): Promise<void> {
  const { files } = platform
  try {
    const old = (await files.list('')).filter(
      ({ name, modifiedAt, isFolder }) =>
        !isFolder &&
        name.startsWith(PREFIX) &&
        name.endsWith('.zip') &&
        modifiedAt < Date.now() - OLD_MS,
    )
    const remove = (path: string) =>
      files
        .remove(path)
        .catch(error =>
          logWarning(`Report issue stale ZIP cleanup failed | ${path} | ${messageOf(error)}`),
        )
    await Promise.all(old.map(({ path }) => remove(path)))
  } catch (error) {
    logWarning(`Report issue old ZIP cleanup failed | ${messageOf(error)}`)
  }
}

async function* makeRecentLog(now: number): AsyncGenerator<string> {
  yield logHeader
  for await (const rows of new LoggerManager().readPieces()) {
    const recent = getRecentLogs(rows, now)
    if (recent.length > 0) yield `\n${toLogLines(recent)}`
  }
}

/** Answers the name of the archive, which lies among the documents. */
export async function packRecentLog(signal?: AbortSignal): Promise<string> {
  await cleanupOldReportIssueZips()
  const name = PREFIX + getFormattedDate()
  const archive = `${name}.zip`
  await writeDocument(archive, zipOne(`${name}.csv`, makeRecentLog(Date.now())), signal)
  return archive
}

export function writeLetter({ name, email, description }: Issue, attachment: string): Letter {
  const texts = strings.ReportIssue
  // The user has to find the file again.
  const place = platform.mail.attachesFiles ? '' : ` (${attachment})`
  const body = [
    texts.MAIL_GREETING,
    '',
    texts.MAIL_INTRO,
    '',
    `${texts.MAIL_NAME_LABEL}: ${name.trim()}`,
    `${texts.MAIL_EMAIL_LABEL}: ${email.trim()}`,
    '',
    `${texts.MAIL_DESCRIPTION_LABEL}:`,
    description.trim(),
    '',
    texts.MAIL_APP_LOG_ATTACHED + place,
    '',
    `${texts.MAIL_REPORTED_AT_LABEL}: ${new Date().toLocaleString()}`,
  ].join('\n')
  return { to: SUPPORT_EMAIL, subject: texts.MAIL_SUBJECT, body, attachment }
}

/** 'noMailApp': the user has the file and must send it in another way. */
export async function handOver(letter: Letter): Promise<ShareOutcome | 'noMailApp'> {
  const { mail, share } = platform
  if (await mail.compose(letter)) return 'shared'
  logWarning('Report issue direct email share failed | no email app has opened')
  if (!mail.attachesFiles) return 'noMailApp'
  // Other apps are not told to whom it goes.
  const text = `${letter.to}\n\n${letter.body}`
  const outcome = await share.shareFile(letter.attachment!, letter.subject, text)
  if (outcome === 'cancelled') logInfo('Report issue share cancelled by user', LogCategory.ACTION)
  return outcome
}
