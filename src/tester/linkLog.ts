/*
 * Logs what happens to a tester's link under the Bluetooth category, with its id beside the text.
 */
import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'

export const logLink = (text: string, id: string): void =>
  logInfo(text, LogCategory.BLECOMMUNICATION, id)

export const logLinkError = (text: string, id: string, error: unknown): void =>
  logError(text, LogCategory.BLECOMMUNICATION, id, error)
