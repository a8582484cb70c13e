import { Directory, Encoding } from '@capacitor/filesystem'
import { describe, expect, test, vi } from 'vitest'
import type { FileChange, Files } from './files'
import { createCapacitorFiles } from './filesCapacitor'
import { createFakeFilesystem } from './standIns/fakeFilesystem'

/** A phone that can be stopped at a step: the app ends there, or the storage refuses. */
async function createPhone() {
  let steps = 0
  let left = Infinity
  let stop = async (_kind: 'read' | 'change'): Promise<void> => {}
  const plugin = createFakeFilesystem(async kind => {
    steps++
    if (left-- <= 0) await stop(kind)
  })
  const files = createCapacitorFiles(plugin, plugin)
  for (const path of ['A/label.json', 'A/settings.json', 'A/old.json', 'queue.json']) {
    await files.write(path, `old ${path}`)
  }

  return {
    files,
    plugin,
    /** False when the app ended on the way; then it never goes on. */
    runUntil: (step: number, work: () => Promise<unknown>) =>
      new Promise<boolean>((resolve, reject) => {
        left = step
        stop = () => new Promise(() => resolve(false))
        work().then(() => resolve(true), reject)
      }).finally(() => {
        left = Infinity
      }),
    refuseOnce(step: number) {
      left = step
      stop = async () => {
        left = Infinity
        throw new Error('refused')
      }
    },
    refuseChangesFrom(step: number) {
      left = step
      stop = async kind => {
        if (kind === 'change') throw new Error('disk full')
      }
    },
    recover() {
      left = Infinity
    },
    async countSteps(work: () => Promise<unknown>): Promise<number> {
      const before = steps
      await work()
      return steps - before
    },
    /** All that is on the disk, hidden files too. */
    async look(path = ''): Promise<Record<string, string>> {
      const directory = Directory.Data
      const found: Record<string, string> = {}
      for (const { name, type } of (await plugin.readdir({ path, directory })).files) {
        const entry = path === '' ? name : `${path}/${name}`
        if (type === 'directory') Object.assign(found, { [entry]: '' }, await this.look(entry))
        else {
          const file = { path: entry, directory, encoding: Encoding.UTF8 }
          found[entry] = (await plugin.readFile(file)).data as string
        }
      }
      return found
    },
  }
}

/** All that the app sees. */
async function readAll(files: Files, folder = ''): Promise<Record<string, string>> {
  const found: Record<string, string> = {}
  for (const { path, isFolder } of await files.list(folder)) {
    if (isFolder) Object.assign(found, await readAll(files, path))
    else found[path] = await files.readText(path)
  }
  return found
}

const operations: [string, (files: Files) => Promise<void>][] = [
  ['a write over an old file', files => files.write('A/label.json', 'new')],
  ['a write into a new folder', files => files.write('B/results/1.json', 'new')],
  ['a copy over an old file', files => files.copy('A/label.json', 'queue.json')],
  ['a copy of a folder', files => files.copy('A', 'B/A')],
  ['a move into a new folder', files => files.move('A', 'bin/A')],
  ['a removal', files => files.remove('A')],
  [
    'a restore',
    files =>
      files.apply([
        { move: 'A', to: 'B/replaced' },
        { move: 'queue.json', to: 'A' },
      ]),
  ],
  [
    'several changes',
    files =>
      files.apply([
        { write: 'A/results/1.json', content: 'passed' },
        { write: 'A/label.json', content: 'A-2' },
        { remove: 'A/old.json' },
        { move: 'A', to: 'B' },
        { write: 'A/label.json', content: 'of the next job' },
        { remove: 'queue.json' },
        { move: 'B/settings.json', to: 'queue.json' },
        { write: 'B/settings.json', content: 'new' },
      ]),
  ],
]

type Disk = Pick<ReturnType<typeof createFakeFilesystem>, 'cutPower'>

const ends: [string, (disk: Disk) => void][] = [
  ['the app ends', () => {}],
  ['the power fails', disk => disk.cutPower({ areNamesKept: false })],
  ['the power fails after all names were written', disk => disk.cutPower({ areNamesKept: true })],
]

describe.each(operations)('%s', (_, change) => {
  test.each(ends)('is made or not, wherever %s, also at the next start', async (_, end) => {
    const model = await createPhone()
    const before = await model.look()
    const steps = await model.countSteps(() => change(model.files))
    const after = await model.look()
    expect(after).not.toEqual(before)

    for (let step = 0; step <= steps; step++) {
      let isStarted = false
      for (let startStep = 0; !isStarted; startStep++) {
        const phone = await createPhone()
        const isTold = await phone.runUntil(step, () => change(phone.files))
        expect(isTold).toBe(step === steps)
        end(phone.plugin)
        const start = () => createCapacitorFiles(phone.plugin, phone.plugin).exists('A')
        isStarted = await phone.runUntil(startStep, start)
        if (!isStarted) {
          end(phone.plugin)
          await start()
        }
        const possible = isTold ? [after] : [before, after]
        expect(possible, `step ${step}, ${startStep}`).toContainEqual(await phone.look())
      }
    }
  })

  test('is made, or fails and changes nothing, when one step is refused', async () => {
    const model = await createPhone()
    const before = await model.look()
    const steps = await model.countSteps(() => change(model.files))
    const after = await model.look()

    for (let step = 0; step < steps; step++) {
      const phone = await createPhone()
      phone.refuseOnce(step)
      const isMade = await change(phone.files).then(
        () => true,
        () => false,
      )
      await createCapacitorFiles(phone.plugin, phone.plugin).exists('A')
      expect(await phone.look(), `step ${step}`).toEqual(isMade ? after : before)
    }
  })

  test('is never seen half made while the disk is full, and is made or not once there is room', async () => {
    const model = await createPhone()
    const before = await readAll(model.files)
    const steps = await model.countSteps(() => change(model.files))
    const after = await readAll(model.files)

    for (let step = 0; step < steps; step++) {
      const { files, refuseChangesFrom, recover } = await createPhone()
      refuseChangesFrom(step)
      const isMade = await change(files).then(
        () => true,
        () => false,
      )
      const possible = isMade ? [after] : [before, after]
      const seen = await readAll(files).catch(error => error.message)
      expect([...possible, 'disk full'], `step ${step}`).toContainEqual(seen)
      recover()
      expect(possible, `step ${step}`).toContainEqual(await readAll(files))
    }
  })
})

test('a disk that runs full gets back the room of what was still being written', async () => {
  const phone = await createPhone()
  const { plugin, files } = phone
  const before = await phone.look()
  const { writeFile } = plugin
  vi.spyOn(plugin, 'writeFile').mockRejectedValueOnce(new Error('disk full'))
  vi.mocked(plugin.writeFile).mockImplementationOnce(async file => {
    await new Promise(resolve => setTimeout(resolve, 10))
    return writeFile(file)
  })
  const pictures = ['1.jpg', '2.jpg'].map(write => ({ write, content: new Uint8Array(9) }))
  await expect(files.apply(pictures)).rejects.toThrow('disk full')
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(await phone.look()).toEqual(before)
})

test('a full disk is told, and the look for room leaves nothing behind', async () => {
  const phone = await createPhone()
  const before = await phone.look()
  expect(await phone.files.keepRoom()).toBe(true)
  phone.refuseChangesFrom(0)
  expect(await phone.files.keepRoom()).toBe(false)
  phone.recover()
  expect(await phone.look()).toEqual(before)
})

test.each<[string, FileChange]>([
  ['result', { write: `A/${'線'.repeat(90)}.json`, content: 'passed' }],
  ['job', { move: 'A', to: `${'x'.repeat(256)}/A` }],
])('a name that no phone takes refuses its %s, and nothing after it', async (_, change) => {
  const phone = await createPhone()
  const before = await phone.look()
  const changes = [{ write: 'queue.json', content: 'new' }, change]
  await expect(phone.files.apply(changes)).rejects.toThrow('ENAMETOOLONG')
  expect(await phone.files.readText('queue.json')).toBe('old queue.json')
  await createCapacitorFiles(phone.plugin, phone.plugin).exists('A')
  expect(await phone.look()).toEqual(before)
})

test('what was added to a file, and a new folder, outlast a cut of the power', async () => {
  const phone = await createPhone()
  await phone.files.append('queue.json', new TextEncoder().encode(', longer'))
  await phone.files.makeFolder('B/results')
  const told = await phone.look()
  phone.plugin.cutPower({ areNamesKept: false })
  expect(await phone.look()).toEqual(told)
})
