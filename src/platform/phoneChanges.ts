import type { Path, PhoneFolder } from './phoneFolder'

/** Every change is a rename, from or to a hidden place if need be. */
export type Step = readonly [from: Path, to: Path]

/** New contents are prepared here, and what is removed goes here before it is deleted. */
export const HIDDEN = '.changes'
/** A list of steps that must all be made, with the number of those that are ticked off. */
const LIST = 'steps-'

export const isHidden = (path: Path): boolean => path[0] === HIDDEN

/** Undefined for a list that was not written to its end. */
function parseSteps(text: string): Step[] | undefined {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/**
 * Makes several steps as one: they are written down first, and from then on they will be made, if need
 * be at the next start.
 */
export function createStepMaker(folder: PhoneFolder) {
  const thisRun = crypto.randomUUID()
  let places = 0

  async function makeFrom(first: number, steps: Step[], name: string): Promise<void> {
    let list = [HIDDEN, name]
    for (let index = first; index < steps.length; index++) {
      // A step is known to be made when its source is gone. A hidden source stays so; any other may
      // come back with a later step, so it is ticked off before that.
      const ticked = [HIDDEN, `${LIST}${index}`]
      if (index > 0 && !isHidden(steps[index - 1]![0]) && list[1] !== ticked[1]) {
        await folder.rename(list, ticked)
        list = ticked
      }
      await folder.rename(...steps[index]!)
    }
    // Phones keep the order in which names change: with the last step the disk has them all. Without the
    // list nobody would make them again.
    await folder.syncNames(steps.at(-1)!)
    await folder.deleteFile(list)
  }

  const listHidden = async (): Promise<string[]> =>
    (await folder.find([HIDDEN])) ? (await folder.list([HIDDEN])).map(({ name }) => name) : []

  /** Makes what is left of a list. False when there is none, or none that was written to its end. */
  async function finish(): Promise<boolean> {
    const name = (await listHidden()).find(each => each.startsWith(LIST))
    if (!name) return false
    const steps = parseSteps(await folder.readText([HIDDEN, name]))
    if (!steps) {
      await folder.deleteFile([HIDDEN, name])
      return false
    }
    let index = Number(name.slice(LIST.length))
    while (index < steps.length && !(await folder.find(steps[index]![0]))) index++
    await makeFrom(index, steps, name)
    return true
  }

  return {
    finish,
    newPlace: (): Path => [HIDDEN, `${thisRun}-${places++}`],
    async make(steps: Step[]): Promise<void> {
      const name = `${LIST}0`
      await folder.write([HIDDEN, name], JSON.stringify(steps))
      await folder.syncContents([[HIDDEN, name]])
      await makeFrom(0, steps, name)
    },
    async discard(places: Path[]): Promise<void> {
      // What stays is deleted at the next start.
      await Promise.all(places.filter(isHidden).map(path => folder.deleteAll(path).catch(() => {})))
    },
    /** What the app had prepared or removed when it ended. */
    async findOldPlaces(): Promise<Path[]> {
      const names = await listHidden()
      return names.filter(name => !name.startsWith(thisRun)).map(name => [HIDDEN, name])
    },
  }
}
