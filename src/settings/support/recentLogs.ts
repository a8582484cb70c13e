import { LOG_KEPT_MS, type LogRow } from '../../core/logger'

/** Milliseconds since the epoch of a local time; nothing for what no calendar or clock has. */
export function buildLogTimestamp(
  day: number,
  month: number,
  year: number,
  hour: number,
  minute: number,
  second = 0,
  marker = '',
): number | undefined {
  const fullYear = year < 100 ? 2000 + year : year
  const half = marker.toUpperCase()
  const isAfternoon = half === 'PM' && hour < 12
  const fullHour = isAfternoon ? hour + 12 : half === 'AM' && hour === 12 ? 0 : hour
  const date = new Date(fullYear, month - 1, day, fullHour, minute, second)
  const isSame =
    date.getFullYear() === fullYear &&
    date.getMonth() === month - 1 &&
    date.getDate() === day &&
    date.getHours() === fullHour &&
    date.getMinutes() === minute &&
    date.getSeconds() === second
  return isSame ? date.getTime() : undefined
}

const localTime =
  /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{2,4}),?\s+(\d{1,2}):(\d{2})(?::(\d{2}))?\s*(AM|PM)?$/i

/** When a row may have been written: its date may begin with the day or with the month. */
function findTimes({ Id, LogText }: Partial<LogRow>): (number | undefined)[] {
  const [written] = /\d{13}/.exec(LogText ?? '') ?? []
  if (written) return [Number(written)]
  const text = (Id ?? '').trim()
  const times: (number | undefined)[] = [new Date(text).getTime()]
  const parts = localTime.exec(text)
  if (parts) {
    const [one, other, year, hour, minute, second] = parts
      .slice(1, 7)
      .map(part => Number(part ?? 0))
    const rest = [year!, hour!, minute!, second!, parts[7]] as const
    times.push(buildLogTimestamp(one!, other!, ...rest), buildLogTimestamp(other!, one!, ...rest))
  }
  return times
}

/** The rows for a report of an issue: those that the next start would keep. */
export const getRecentLogs = <Row extends Partial<LogRow>>(
  rows: readonly Row[],
  now = Date.now(),
): Row[] =>
  rows.filter(row =>
    findTimes(row).some(time => time !== undefined && time >= now - LOG_KEPT_MS && time <= now),
  )
