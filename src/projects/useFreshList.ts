import { useCallback } from 'react'
import { Name } from '../core/names'
import { changeListeners, isWithin } from '../storage/fileManager'
import type { RowList } from '../ui/frames/rowList'
import { useFocusEffect } from '../ui/navigation'

const settingsFiles: readonly (string | undefined)[] = [Name.Projectsettings, Name.Jobsettings]

/** What comes together is shown together. */
const PAUSE_MS = 500

/**
 * While a list of projects or jobs is on screen, it shows what colleagues add, rename and delete. `folder`
 * is where they lie.
 */
export function useFreshList<Row>(list: RowList<Row>, folder: string): void {
  useFocusEffect(
    useCallback(() => {
      let next: ReturnType<typeof setTimeout> | undefined
      const load = () => {
        next = undefined
        void list.load()
      }
      const end = changeListeners.add(path => {
        if (!isWithin(path, folder)) return
        const [, file, ...rest] = path.slice(folder.length + 1).split('/')
        const isListed = rest.length === 0 && (!file || settingsFiles.includes(file))
        if (isListed) next ??= setTimeout(load, PAUSE_MS)
      })
      return () => {
        end()
        clearTimeout(next)
      }
    }, [list, folder]),
  )
}
