import { LogCategory } from './constants'
import { LoggerManager } from './logger'

const logger = new LoggerManager()

/** An error tells its name, message and stack; what has no JSON text is written plainly. */
function describe(_key: string, value: unknown): unknown {
  if (!(value instanceof Error)) return value
  const { name, message, stack } = value
  return { name, message, stack }
}

export function toJson(value: unknown): string {
  try {
    return JSON.stringify(value, describe) ?? String(value)
  } catch {
    return String(value)
  }
}

/** Why something failed, in the words of whatever was thrown. */
export const messageOf = (error: unknown): string =>
  (error as Error | undefined)?.message || String(error)

export const logInfo = (
  text: string,
  category: LogCategory = LogCategory.ACTION,
  ...more: unknown[]
): void => logger.Info(category, `${Date.now()} | ${text}`, ...more)

export const logWarning = (
  text: string,
  category: LogCategory = LogCategory.ACTION,
  ...more: unknown[]
): void => logger.Warning(category, `${Date.now()} | ${text}`, ...more)

export const logError = (
  text: string,
  category: LogCategory = LogCategory.ACTION,
  ...more: unknown[]
): void => logger.Error(category, `${Date.now()} | ${text}`, ...more)

export const logDebug = (
  text: string,
  category: LogCategory = LogCategory.ACTION,
  ...more: unknown[]
): void => logger.Debug(category, `${Date.now()} | ${text}`, ...more)

/** Tells the developer's console of a failure that its caller may answer with silence. */
export async function reportFailure<T>(text: string, work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (error) {
    console.error(text, error)
    throw error
  }
}
