import { logInfo } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'

/** Shows a finished document, or gives it to another app. */
export async function handOverDocument(way: 'openFile' | 'shareFile', path: string): Promise<void> {
  logInfo('File viewer.')
  const outcome = await platform.share[way](path)
  if (outcome === 'failed') {
    ToastService.show(strings.Toast.FILESHAREERROR, 'error', ToastTime.LONG)
  }
}
