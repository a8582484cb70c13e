import { pause } from '../core/pause'
import { followFolder } from './fileManager'

/** What comes together is answered together. */
const PAUSE_MS = 2000

/**
 * Does work again after changes in a folder, but never twice at once: a slow phone would begin anew
 * again and again. `latest` is the one under way. Answers the end of it.
 */
export function repeatOnChange(
  folder: string,
  latest: Promise<void>,
  work: () => Promise<void>,
): () => void {
  let isDue = false
  let isOver = false
  const repeat = async () => {
    await latest
    await pause(PAUSE_MS)
    isDue = false
    if (!isOver) latest = work()
  }
  const end = followFolder(folder, () => {
    if (!isDue) void repeat()
    isDue = true
  })
  return () => {
    isOver = true
    end()
  }
}
