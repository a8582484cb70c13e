import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { deepCopy } from '../core/json'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { failAtEachOperation, readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { checksumOf } from '../storage/envelopes'
import { sanitizeFileName } from '../storage/fileNames'
import { StorageManager } from '../storage/storageManager'
import { changeOperator, updateStartCable } from './correcting'
import { listResultFiles } from './resultCounts'
import { parseFileName, rebuildResultName } from './resultNames'
import { QueueLogManager } from './unused/queueLogManager'

// Another job is the current one.
const job = { ProjectName: 'Tower', ProfileName: 'Riser' }
const folder = 'Marvex/Projects/Tower/Riser/TestResults'
const storage = new StorageManager()
let platform: MemoryPlatform

const nameOf = (label: string, prefix = 'F1', end = '') =>
  `${prefix}$&${label}$&Pass*$&3$&5$&1000${end}`
const fileOf = (name: string) => `${folder}/${sanitizeFileName(name)}.json`
const readFile = async (name: string) => JSON.parse(await platform.files.readText(fileOf(name)))
const readResult = (TestResultName: string) =>
  storage.readFile(ActionFileType.TESTRESULT, { ...job, TestResultName })

/** Numbers, names and lists that would change if they were taken for measurements. */
const InspectionData = { Data_1_1: { Grade: 'Pass', ScratchWidth: 0.12345, zones: [[1], [2]] } }

async function addResult(ID: string, more: Record<string, unknown> = {}): Promise<void> {
  const Id = ID.split('$&')[1]
  const ProjectProfileDetail = { ...deepCopy(copyTemplateJob('MMF')!), Operator: 'Ann' }
  await storage.writeFile(
    { ID, Id, Length: 3, ProjectProfileDetail },
    ActionFileType.TESTRESULT,
    job,
  )
  await platform.files.write(fileOf(ID), JSON.stringify({ ...(await readFile(ID)), ...more }))
}

/** What the cloud has to follow: the file, and the name that it had. */
async function readQueue(): Promise<string[][]> {
  const queue = new QueueLogManager()
  const found: string[][] = []
  while ((await queue.getTotalLogCount()) > 0) {
    const entry = await queue.getLogFromQueue()
    expect(entry).toMatchObject({ Type: 'File', Action: 'Modified', FLAGS: [] })
    found.push([entry.Path.replace('Projects/Tower/Riser/TestResults/', ''), entry.NewFolderName])
    await queue.deleteLog(String(entry.ActionDate))
  }
  return found
}

beforeEach(() => {
  platform = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
})

describe('a new label', () => {
  /** As the list of results does it. */
  async function rename(from: string, LabelName: string): Promise<boolean> {
    const [result] = parseFileName([`${from}.json`])
    return updateStartCable(job, rebuildResultName({ ...result!, LabelName }), from)
  }

  test.each([
    ['a fiber result', nameOf('A-1'), nameOf('A/2'), {}],
    ['a test of a cord', nameOf('A-1', 'F1', '$&TRC Test'), nameOf('A/2', 'F1', '$&TRC Test'), {}],
    [
      'one with an inspection that was changed outside the app',
      nameOf('A-1', 'FI1'),
      nameOf('A/2', 'FI1'),
      { InspectionData, inspectionChecksum: 'wrong' },
    ],
  ])('goes to the file, the record and the cloud: %s', async (_, from, to, more) => {
    await addResult(from, more)
    expect(await rename(from, 'A/2')).toBe(true)
    expect(await listResultFiles('Tower', 'Riser')).toEqual([`${to}.json`])
    const renamed = await readResult(to)
    expect(renamed).toMatchObject({ ID: to, Id: 'A/2', Length: 3 })
    expect(renamed.ProjectProfileDetail.Cable.CableId).toBe('A/2')
    expect(await readFile(to)).toMatchObject(more)
    expect(await readQueue()).toEqual([[`${to}.json`, `${from}.json`]])
  })

  test('leaves an inspection without a test as it is, but for its name', async () => {
    const text = JSON.stringify({ Version: 3, InspectionData })
    await platform.files.write(fileOf('I1$&A-1$&Pass$&5'), text)
    expect(await rename('I1$&A-1$&Pass$&5', 'A-2')).toBe(true)
    expect(await readAll(platform.files, folder)).toEqual({ [fileOf('I1$&A-2$&Pass$&5')]: text })
  })

  test.each([
    ['that of another result', 'B', false],
    ['its own', 'A', false],
    ['one that differs in its case', 'b', true],
  ])('can be %s: "%s", %s', async (_, label, isDone) => {
    await addResult(nameOf('A'))
    await addResult(nameOf('B'))
    const before = await readAll(platform.files)
    expect(await rename(nameOf('A'), label)).toBe(isDone)
    expect(await readQueue()).toHaveLength(isDone ? 1 : 0)
    if (!isDone) expect(await readAll(platform.files)).toEqual(before)
  })

  test('cannot hold the mark between the fields', async () => {
    await addResult(nameOf('A'))
    await expect(rename(nameOf('A'), 'A$&B')).rejects.toThrow('$&')
  })

  test('is wholly there or not at all', async () => {
    await addResult(nameOf('A', 'FI1'), { InspectionData })
    const work = () => rename(nameOf('A', 'FI1'), 'B')
    expect(await failAtEachOperation(platform, work)).toBeGreaterThan(1)
    await platform.files.write(fileOf(nameOf('B', 'FI1')), '{}')
    const before = await readAll(platform.files)
    await expect(rename(nameOf('B', 'FI1'), 'C')).rejects.toBeDefined()
    expect(await readAll(platform.files)).toEqual(before)
  })
})

describe('another operator', () => {
  const operatorOf = async (name: string) => (await readResult(name)).ProjectProfileDetail.Operator

  test.each([
    ['beside the measurements', { InspectionData, inspectionChecksum: checksumOf(InspectionData) }],
    ['that was changed outside the app', { InspectionData, inspectionChecksum: 'wrong' }],
  ])('leaves an inspection %s as it is', async (_, more) => {
    await addResult(nameOf('A', 'FI1'), more)
    await changeOperator(job, [nameOf('A', 'FI1')], 'Bob')
    expect(await operatorOf(nameOf('A', 'FI1'))).toBe('Bob')
    expect(await readFile(nameOf('A', 'FI1'))).toMatchObject({ Version: 3, ...more })
  })

  test('leaves an inspection among the measurements as it is, as older files have it', async () => {
    const name = nameOf('A', 'FI1')
    await addResult(name)
    const Data = { ...(await readFile(name)).Data, InspectionData }
    const old = { Data, Checksum: checksumOf(Data), inspectionChecksum: checksumOf(InspectionData) }
    await addResult(name, old)
    await changeOperator(job, [name], 'Bob')
    expect(await operatorOf(name)).toBe('Bob')
    expect((await readFile(name)).Data.InspectionData).toEqual(InspectionData)
  })

  test('goes to the file that was chosen, whatever name its record has', async () => {
    await addResult(nameOf('A'))
    // So does an inspection that is made after the test.
    await platform.files.move(fileOf(nameOf('A')), fileOf(nameOf('A', 'FI1')))
    await changeOperator(job, [nameOf('A', 'FI1')], 'Bob')
    expect(await listResultFiles('Tower', 'Riser')).toEqual([`${nameOf('A', 'FI1')}.json`])
  })

  test('goes to hundreds of results in a few steps, and tells how far it is', async () => {
    const names = Array.from({ length: 300 }, (_, index) => nameOf(`A-${1000 + index}`))
    for (const name of names) await addResult(name)
    let steps = 0
    platform.files = watchFiles(platform.files, ({ isChange }) => (steps += Number(isChange)))
    const progress: number[] = []
    await changeOperator(job, names, 'Bob', { onProgress: done => progress.push(done) })
    expect(steps).toBeLessThan(10)
    expect(progress.at(0)).toBeLessThan(100)
    expect(progress.at(-1)).toBe(300)
    expect(await Promise.all([names[0]!, names[299]!].map(operatorOf))).toEqual(['Bob', 'Bob'])
    expect(await readQueue()).toEqual(names.map(name => [`${name}.json`, `${name}.json`]))
  })

  test('can be taken back on the way, and the rest stays', async () => {
    const names = Array.from({ length: 200 }, (_, index) => nameOf(`A-${1000 + index}`))
    for (const name of names) await addResult(name)
    const cancel = new AbortController()
    const watch = { signal: cancel.signal, onProgress: () => cancel.abort() }
    await changeOperator(job, names, 'Bob', watch)
    expect(await Promise.all([names[0]!, names[199]!].map(operatorOf))).toEqual(['Bob', 'Ann'])
  })

  test('goes to the others when one of them cannot be read, and that is told', async () => {
    for (const label of ['A', 'B', 'C']) await addResult(nameOf(label))
    await addResult(nameOf('B'), { Checksum: 'wrong' })
    const names = ['A', 'B', 'C'].map(label => nameOf(label))
    await expect(changeOperator(job, names, 'Bob')).rejects.toThrow('corrupted')
    expect([await operatorOf(names[0]!), await operatorOf(names[2]!)]).toEqual(['Bob', 'Bob'])
    expect(await readQueue()).toHaveLength(2)
  })

  test('is wholly there or not at all', async () => {
    await addResult(nameOf('A'))
    const work = () => changeOperator(job, [nameOf('A')], 'Bob')
    expect(await failAtEachOperation(platform, work)).toBeGreaterThan(1)
  })
})
