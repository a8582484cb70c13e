import type { ValueOf } from '../core/constants'

export const AppErrorCode = { TIMEOUT: 'TIMEOUT' } as const
export type AppErrorCode = ValueOf<typeof AppErrorCode>

export class AppError extends Error {
  override name = 'AppError'

  constructor(
    readonly code: AppErrorCode,
    message: string,
  ) {
    super(message)
  }
}

export class TimeoutError extends AppError {
  override name = 'TimeoutError'

  constructor(message = 'Task execution timed out') {
    super(AppErrorCode.TIMEOUT, message)
  }
}

/**
 * Settles as the operation does, or fails with a `TimeoutError` once the limit has passed. The
 * operation itself runs on; its late outcome is dropped.
 */
export function executeWithTimeout<T>(
  operation: Promise<T>,
  limitMs: number,
  message?: string,
): Promise<T> {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new TimeoutError(message)), limitMs)
  })
  return Promise.race([operation, limit]).finally(() => clearTimeout(timer))
}
