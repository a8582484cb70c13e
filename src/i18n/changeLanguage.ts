import type { LanguageOptions } from '../core/constants'
import { logError } from '../core/log'
import { ToastService } from '../core/toastService'
import { setLanguage, strings } from './strings'

/** Time to read two sentences. */
const FAILURE_MS = 5000

/** False when the texts of the language cannot be had, which the user is told; the old ones stay. */
export async function changeLanguage(language: LanguageOptions): Promise<boolean> {
  try {
    await setLanguage(language)
    return true
  } catch (error) {
    logError(`The language cannot be loaded | ${error}`)
    ToastService.show(strings.Toast.LANGUAGENOTLOADED, 'error', FAILURE_MS)
    return false
  }
}
