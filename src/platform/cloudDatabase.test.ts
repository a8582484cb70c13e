import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { createCloudDatabase } from './cloudDatabase'
import { type DocumentStore, SERVER_TIME } from './documentStore'
import { createMemoryPlatform } from './standIns/memory'

const { network } = createMemoryPlatform()
const emulated = (emulator: string) =>
  createCloudDatabase(network).open({ id: 'demo-marvex', apiKey: 'key', emulator })

/** Google's own emulator, which is an extra part of its command line. */
function findEmulator(): string | undefined {
  const gcloud = spawnSync('which', ['gcloud'], { encoding: 'utf8' }).stdout?.trim()
  const folder = gcloud && join(realpathSync(gcloud), '../../platform/cloud-firestore-emulator')
  const program = folder && join(folder, 'cloud-firestore-emulator.jar')
  return program && existsSync(program) ? program : undefined
}

async function findPort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  const { port } = server.address() as AddressInfo
  await new Promise(resolve => server.close(resolve))
  return port
}

const EMULATOR = 'com.google.cloud.datastore.emulator.firestore.CloudFirestore'

const rules = `rules_version = '2';
service cloud.firestore {
  match /databases/{database}/documents {
    match /{collection}/{id} { allow read, write: if collection != 'closed'; }
  }
}`

async function startEmulator(program: string) {
  const folder = mkdtempSync(join(tmpdir(), 'firestore-'))
  const rulesFile = join(folder, 'rules')
  writeFileSync(rulesFile, rules)
  const port = await findPort()
  const place = ['--host=127.0.0.1', `--port=${port}`, `--rules=${rulesFile}`]
  const emulator = spawn('java', ['-cp', program, EMULATOR, 'start', ...place])
  let output = ''
  await new Promise<void>((resolve, reject) => {
    const read = (text: unknown) => {
      output += text
      if (output.includes('is now running')) resolve()
    }
    emulator.stdout.on('data', read)
    emulator.stderr.on('data', read)
    emulator.on('error', reject)
    emulator.on('exit', () => reject(new Error(`The emulator has ended: ${output}`)))
  })
  const stop = () => {
    emulator.kill()
    rmSync(folder, { recursive: true })
  }
  return { store: emulated(`127.0.0.1:${port}`), stop }
}

function startMemory() {
  const { cloudDatabase } = createMemoryPlatform({ network })
  cloudDatabase.closed = 'closed'
  return { store: cloudDatabase.open(), stop() {} }
}

const program = findEmulator()

describe.each([
  { name: 'the stand-in', start: async () => startMemory() },
  {
    name: program ? "Google's emulator" : "Google's emulator, which is not installed",
    start: program && (() => startEmulator(program)),
  },
])('documents in $name', ({ start }) => {
  if (!start) return test.skip('are not tried', () => {})

  let store: DocumentStore
  let stop = () => {}
  beforeAll(async () => {
    ;({ store, stop } = await start())
    // A busy machine takes its time.
  }, 60_000)
  afterAll(() => stop())

  test('are read, found by a field, and listed by their ids', async () => {
    const fields = { serial: 'A1', rows: [{ power: -3.25, at: new Date(1_700_000_000_123) }] }
    await store.mergeAll([
      { collection: 'testers', id: 'b', fields: { serial: 'B1', gone: undefined } },
      { collection: 'testers', id: 'a', fields },
    ])
    expect(await store.read('testers', 'a')).toEqual(fields)
    expect(await store.read('testers', 'c')).toBeUndefined()
    expect(await store.find('testers', 'serial', 'B1')).toEqual({ serial: 'B1' })
    expect(await store.find('testers', 'serial', 'b1')).toBeUndefined()
    expect(await store.list('testers')).toEqual([
      { id: 'a', fields },
      { id: 'b', fields: { serial: 'B1' } },
    ])
    expect(await store.list('nothing')).toEqual([])
  })

  test('keep what a change does not name; lists and empty maps replace what was there', async () => {
    const merge = (fields: object) => store.merge('merged', 'a', fields as never)
    await merge({ one: { pin: '1', rows: [1, 2], more: { x: 1 } }, two: { pin: '2' } })
    await merge({ one: { rows: [3], more: {} } })
    expect(await store.read('merged', 'a')).toEqual({
      one: { pin: '1', rows: [3], more: {} },
      two: { pin: '2' },
    })
  })

  test('get the time of the server', async () => {
    await store.merge('times', 'a', { at: SERVER_TIME })
    const { at } = (await store.read('times', 'a')) as { at: Date }
    expect(Math.abs(at.getTime() - Date.now())).toBeLessThan(60_000)
  })

  test('lose no change when several come at once', async () => {
    const count = (stored?: { count?: unknown }) => ({ count: Number(stored?.count ?? 0) + 1 })
    await Promise.all([1, 2, 3, 4].map(() => store.update('counted', 'a', count)))
    expect(await store.read('counted', 'a')).toEqual({ count: 4 })
  })

  test('are refused to those who may not have them, and then none of a batch is written', async () => {
    const denied = { code: 'permission-denied', message: expect.stringContaining('refuses') }
    await expect(store.read('closed', 'a')).rejects.toMatchObject(denied)
    await expect(store.list('closed')).rejects.toMatchObject(denied)
    const changes = ['open', 'closed'].map(collection => ({ collection, id: 'a', fields: {} }))
    await expect(store.mergeAll(changes)).rejects.toMatchObject(denied)
    expect(await store.read('open', 'a')).toBeUndefined()
  })

  test.each(['', 'a/b', 'a/b/c', '.', '..', '__a__'])('cannot be called "%s"', async id => {
    const refused = { code: 'bad-id' }
    await expect(store.read('testers', id)).rejects.toMatchObject(refused)
    await expect(store.merge('testers', id, {})).rejects.toMatchObject(refused)
    await expect(store.update('testers', id, () => ({}))).rejects.toMatchObject(refused)
  })
})

test('a build without a project says so, and a phone without a network', async () => {
  const none = createCloudDatabase(network).open({ id: '', apiKey: '' })
  await expect(none.list('testers')).rejects.toThrow('This version of the app has no cloud')
  network.setOnline(false)
  onTestFinished(() => network.setOnline(true))
  await expect(emulated('127.0.0.1:9').list('testers')).rejects.toThrow('without an internet')
})

test('a server that is not there, or never answers, holds nobody up', async () => {
  await expect(emulated('127.0.0.1:9').read('testers', 'a')).rejects.toThrow('try again')

  const server = createServer().listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  await new Promise(resolve => server.once('listening', resolve))
  const silent = emulated(`127.0.0.1:${(server.address() as AddressInfo).port}`)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const refused = expect(silent.merge('testers', 'a', {})).rejects.toThrow('does not answer')
  await vi.advanceTimersByTimeAsync(20_000)
  await refused
})
