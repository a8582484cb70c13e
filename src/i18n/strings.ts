import { buildSettings } from '../core/buildSettings'
import { isQeb } from '../core/edition'
import { createStrings } from './localize'
import { tables } from './tables'

/**
 * Every text of the app, by section and key, in the language chosen now: read a text at the moment
 * you show or write it. English serves whatever the language lacks.
 */
export const { strings, setLanguage } = createStrings(
  tables,
  isQeb ? buildSettings.partnerContact : undefined,
)
