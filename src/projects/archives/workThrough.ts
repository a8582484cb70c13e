import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { strings } from '../../i18n/strings'
import type { ZipWatch } from '../../platform/zip'
import { DamagedZipError } from '../../platform/zipReader'
import type { Work } from '../../ui/frames/useWork'

export const percentOf = (share: number): string => `${Math.round(share * 100)} %`

const reasonOf = (error: unknown): string =>
  error instanceof DamagedZipError
    ? strings.Alert.SOMETHINGWENTWRONGFILEISCORRUPTED
    : strings.MasterDataScreen.SOMETHINGWENTWRONG

/**
 * Deals with one project after the other. One that fails keeps none of the others back; the answer says
 * which did and why. `deal` may answer why a project must stay as it is.
 */
export const workThrough =
  (
    names: readonly string[],
    deal: (name: string, watch: ZipWatch) => Promise<string | undefined>,
  ): Work =>
  async (tell, signal) => {
    const faults: string[] = []
    for (const [index, name] of names.entries()) {
      const count = names.length > 1 ? `${index + 1} / ${names.length} · ` : ''
      const onProgress = (share: number) => tell(`${count}${percentOf(share)}`, name)
      onProgress(0)
      const fault = await deal(name, { onProgress, signal }).catch(error => {
        signal.throwIfAborted()
        logError(`The project "${name}" stays where it is`, LogCategory.DATABASE, error)
        return reasonOf(error)
      })
      if (fault) faults.push(`**${name}**\n${fault}`)
    }
    return faults.length > 0 ? faults.join('\n') : undefined
  }
