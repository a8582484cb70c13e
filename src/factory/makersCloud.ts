import { buildSettings } from '../core/buildSettings'
import type { DocumentStore } from '../platform/documentStore'
import { platform } from '../platform/platform'

/** What the maker keeps in the cloud: the texts of certificates, and how MPO testers were calibrated. */
export const openMakersCloud = (): DocumentStore =>
  platform.cloudDatabase.open(buildSettings.cloudProject)
