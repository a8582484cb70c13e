// Times as files and testers hold them, and as screens and reports write them.

const LATEST_SECONDS = 100_000_000_000

const inSeconds = (time: number): number => (time > LATEST_SECONDS ? Math.floor(time / 1000) : time)

/**
 * Seconds since the epoch, of a time in seconds or milliseconds, as a number or a text, or of a date
 * that a phone or a file has written; nothing for "-" and for what is no time.
 */
export function normalizeEpochSeconds(value: unknown): number | undefined {
  if (value == null || value === '' || value === '-') return undefined
  if (typeof value === 'number') return Number.isFinite(value) ? inSeconds(value) : undefined
  if (typeof value !== 'string') return undefined
  const text = value.trim()
  if (Number.isFinite(Number(text))) return inSeconds(Number(text))
  const local = /^(\d{1,2})\/(\d{1,2})\/(\d{4}),?\s+(\d{1,2}):(\d{1,2}):(\d{1,2})$/.exec(text)
  const [day = 0, month = 0, year = 0, hour, minute, second] = (local ?? []).slice(1).map(Number)
  const time = local ? new Date(year, month - 1, day, hour, minute, second) : new Date(text)
  return Number.isNaN(time.getTime()) ? undefined : Math.floor(time.getTime() / 1000)
}

const pad = (part: number): string => String(part).padStart(2, '0')

function format(value: unknown, between: string, fallback: string): string {
  const date = new Date((normalizeEpochSeconds(value) || Number.NaN) * 1000)
  if (Number.isNaN(date.getTime())) return fallback
  const day = [pad(date.getDate()), pad(date.getMonth() + 1), date.getFullYear()].join('/')
  const clock = [date.getHours(), date.getMinutes(), date.getSeconds()].map(pad).join(':')
  return day + between + clock
}

/** The time of a test or a print, as reports write it: "07/03/2025, 14:05:09". */
export const formatTestTime = (value: unknown, fallback = ''): string =>
  format(value, ', ', fallback)

/** The time of a calibration: "07/03/2025 14:05:09". */
export const formatEpochDateTime = (value: unknown, fallback = ''): string =>
  format(value, ' ', fallback)

/** Date and time on screens, as the phone writes them; null for what is no date. */
export function formatTimeStamp(timestamp: number | string | null | undefined): string | null {
  if (!timestamp) return null
  const date = new Date(timestamp)
  return Number.isNaN(date.getTime()) ? null : date.toLocaleString()
}

/** The time of now as part of a file name: "07_Mar_2025_14-05-09". */
export const getFormattedDate = (): string =>
  new Date()
    .toLocaleString('en-GB', {
      day: '2-digit',
      month: 'short',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
      hourCycle: 'h23',
    })
    .replace(',', '')
    .replaceAll(' ', '_')
    .replaceAll(':', '-')
