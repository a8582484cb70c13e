const pad = (part: number): string => String(part).padStart(2, '0')

/** Day, month and year, then the time of day, as reports write them: "07/03/2025, 14:05:09". */
export function formatTestTime(time: number | string | Date): string {
  const date = new Date(time)
  const day = [pad(date.getDate()), pad(date.getMonth() + 1), date.getFullYear()].join('/')
  const clock = [date.getHours(), date.getMinutes(), date.getSeconds()].map(pad).join(':')
  return `${day}, ${clock}`
}
