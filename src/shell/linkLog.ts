import { LogCategory } from '../core/constants'
import { LoggerManager } from '../core/logger'

const logger = new LoggerManager()

export const logLink = (text: string, id: string): void =>
  logger.Info(LogCategory.BLECOMMUNICATION, `${Date.now()} | ${text}`, id)

export const logLinkError = (text: string, id: string, error: unknown): void =>
  logger.Error(LogCategory.BLECOMMUNICATION, `${Date.now()} | ${text}`, id, error)
