import type { LanguageOptions } from '../core/constants'
import { logError } from '../core/log'
import { ToastService } from '../core/toastService'
import { CurrentLanguage, setLanguage, strings } from './strings'

/** Time to read two sentences. */
const FAILURE_MS = 5000

/**
 * Tells the user when the texts of the language cannot be had; the old ones stay. Answers whether it is
 * spoken now: another may have been chosen meanwhile.
 */
export async function changeLanguage(language: LanguageOptions): Promise<boolean> {
  try {
    await setLanguage(language)
    return CurrentLanguage === language
  } catch (error) {
    logError(`The language cannot be loaded | ${error}`)
    ToastService.show(strings.Toast.LANGUAGENOTLOADED, 'error', FAILURE_MS)
    return false
  }
}
