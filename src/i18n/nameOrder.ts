import { LanguageOptions } from '../core/constants'
import { CurrentLanguage } from './strings'
import { languageTags } from './tables'

const options = { numeric: true, sensitivity: 'base' } as const

/** English is also for those whose language the app lacks, so that of the phone decides. */
const createCollator = (language: LanguageOptions): Intl.Collator =>
  new Intl.Collator(
    language === LanguageOptions.ENGLISH ? undefined : languageTags[language],
    options,
  )

let language = CurrentLanguage
let collator = createCollator(language)

/** As people sort in the language of the app: "Job 2" before "Job 10", and "alpha" beside "Alpha". */
export function compareNames(left: string, right: string): number {
  if (language !== CurrentLanguage) {
    language = CurrentLanguage
    collator = createCollator(language)
  }
  return collator.compare(left, right)
}
