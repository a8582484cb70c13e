import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { strings } from '../i18n/strings'
import type { ZipWatch } from '../platform/zip'
import { DamagedZipError } from '../platform/zipReader'
import { InUseError } from '../repositories/jobsInUse'
import { percentOf, type Work } from '../ui/frames/useWork'

function reasonOf(error: unknown): string {
  if (error instanceof InUseError) return strings.ProjectList_screen.INUSE
  if (error instanceof DamagedZipError) return strings.Alert.SOMETHINGWENTWRONGFILEISCORRUPTED
  return strings.MasterDataScreen.SOMETHINGWENTWRONG
}

/**
 * Deals with one project or job after the other. One that fails keeps none of the others back; the answer says
 * which did and why. `deal` may answer a text that says why a project must stay as it is.
 */
export const workThrough =
  (names: readonly string[], deal: (name: string, watch: ZipWatch) => Promise<unknown>): Work =>
  async (tell, signal) => {
    const faults: string[] = []
    for (const [index, name] of names.entries()) {
      if (signal.aborted) break
      const counts = names.length > 1 ? [`${index + 1} / ${names.length}`] : []
      tell(counts.join())
      const onProgress = (share: number) => tell([...counts, percentOf(share)].join(' · '), name)
      const fault = await deal(name, { onProgress, signal }).catch(error => {
        if (signal.aborted) return undefined
        logError(`"${name}" stays as it is`, LogCategory.DATABASE, error)
        return reasonOf(error)
      })
      if (typeof fault === 'string') faults.push(`**${name}**\n${fault}`)
    }
    if (faults.length > 0) return faults.join('\n')
    signal.throwIfAborted()
    return undefined
  }
