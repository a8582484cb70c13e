/*
 * Exercises the file store against a platform held in memory, which is set up anew before each
 * test. Some tests write through the store and compare the raw text beneath it; others plant
 * damaged text and see what the store makes of it. Spies on the same `files` object play a phone
 * that fails. Together they pin down the stored format, the repair of damaged files, the refusal
 * of names that lead elsewhere, and the way to the recycle bin and back.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { ActionFileType, Role } from '../core/constants'
import { Name } from '../core/names'
import type { AnyTestResult, CloudUserEntry } from '../core/records'
import type { Files } from '../platform/files'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { copyTemplateJob } from '../projects/templateJobs'
import { StorageManager } from './storageManager'

/**
 * Building a store only keeps its changer and touches no file, so it can exist before the first
 * platform does.
 */
const storage = new StorageManager()
let files: Files

beforeEach(() => {
  files = useMemoryPlatform().files
})

const readText = (path: string) => files.readText(`Marvex/${path}`)
const write = (path: string, text: string) => files.write(`Marvex/${path}`, text)

describe('a result', () => {
  const path = { ProjectName: 'Tower', ProfileName: 'Riser', TestResultName: 'Büro 1' }
  const place = 'Projects/Tower/Riser/TestResults/Büro 1.json'
  // `IsConnected` has to vanish, the refractive index keeps its five decimals, and NaN has to
  // become null. In binary 2.675 is slightly less than written, so exact rounding gives 2.67,
  // whereas -0.125 is held exactly and goes to -0.13.
  const result = {
    ID: 'Büro 1',
    ProjectProfileDetail: {
      ProfileName: 'Riser',
      ProfileType: 'MMF',
      Cable: { RefractiveIndex1: 1.46821 },
      Project: { Name: 'Tower' },
      Connector: { ProfileType: 'MMF', Name: 'LC' },
      Limit: { ProfileType: 'MMF', ShortLoss: 2.675 },
    },
    DeviceInfoDetail: {
      Name: 'T1',
      IsConnected: true,
      CALIBRATION_850: { Offset_Error: 0.12345, Calibration_Timestamp: 987 },
    },
    Length: 12.345,
    LocationDetail: { Latitude: 1.234565, Longitude: 103.123456 },
    Readings: [0.123456, { LossData: -0.125 }, [1.005001, 'x']],
    TestTime: new Date('2024-05-01T08:30:00Z'),
    Gap: Number.NaN,
    Small: -0.001,
  } as unknown as AnyTestResult

  // Other apps of the house read these files, so they are compared to the letter. The checksum was
  // made with another program.
  const data =
    '{"ID":"Büro 1","DID":{"N":"T1","C850":{"OE":0.12,"CT":987}},"Len":12.35,' +
    '"LD":{"Lat":1.23456,"Long":103.12346},' +
    '"Readings":[0.123456,{"Loss":-0.13},{"0":1.01,"1":"x"}],' +
    '"TT":"2024-05-01T08:30:00.000Z","Gap":null,"Small":0,' +
    '"PJD":{"Cbl":{"RI1":1.46821},"Proj":{"N":"Tower"},"Conn":{"N":"LC","JT":"MMF"},' +
    '"Lim":{"SL":2.67,"JT":"MMF"},"JN":"Riser","JT":"MMF"}}'
  const text = `{"Version":3,"Type":"Test Result","Data":${data},"Checksum":"4a9d5fd6b438b7e6cfb1e5e95b150b11"}`

  // Runs after the outer `beforeEach`, so the file lands in the fresh memory. The store names it
  // after the `ID` of the result, which therefore has to equal `TestResultName` in `path`.
  beforeEach(() => storage.writeFile(result, ActionFileType.TESTRESULT, path))

  test('is stored in the agreed words and read in those of the app', async () => {
    expect(await readText(place)).toBe(text)
    const read = await storage.readFile(ActionFileType.TESTRESULT, path)
    expect(read).toMatchObject({
      Length: 12.35,
      ProjectProfileDetail: { ProfileName: 'Riser', Limit: { ProfileType: 'MMF' } },
    })
    // Storing what was read must give the same text: neither rounding a rounded number nor
    // renaming there and back may change anything.
    await storage.writeFile(read, ActionFileType.TESTRESULT, path)
    expect(await readText(place)).toBe(text)
  })

  test('that was changed outside the app is refused', async () => {
    // Alters one digit of the length but leaves the checksum, which is made from `Data`, as it
    // was.
    await write(place, text.replace('12.35', '12.34'))
    await expect(storage.readFile(ActionFileType.TESTRESULT, path)).rejects.toThrow('corrupted')
    await expect(storage.readFileAllContent(ActionFileType.TESTRESULT, path)).rejects.toThrow()
  })

  test('of an old release has its single fiber and its dates put right', async () => {
    // Puts two fiber readings and a date, as text in milliseconds, in the place of `Small`, and
    // sets the test option to single fiber.
    const old = (version: number) =>
      text
        .replace('"Version":3', `"Version":${version}`)
        .replace('"Small":0', '"MRL":{},"RML":{"Loss":1},"CalibrationDate":"1714545000123"')
        .replace('"JN":', '"TO":"Single Fiber","JN":')
    // Changed data needs a new checksum, or reading would stop at that check before it repairs
    // anything.
    const signed = async (version: number) => {
      const { checksumOf } = await import('./envelopes')
      const envelope = JSON.parse(old(version))
      await write(place, JSON.stringify({ ...envelope, Checksum: checksumOf(envelope.Data) }))
      return storage.readFile(ActionFileType.TESTRESULT, path)
    }
    // In version 1 the reading under `RML` is expected to come back as `F1Long_MR_TestDetail`; in
    // version 2 it stays where it is. Both turn the date from the text "1714545000123" into the
    // number 1714545000, in seconds.
    const repaired = { F1Long_MR_TestDetail: { LossData: 1 }, F2Long_RM_TestDetail: {} }
    expect(await signed(1)).toMatchObject({ ...repaired, CalibrationDate: 1714545000 })
    expect(await signed(2)).toMatchObject({
      F1Long_MR_TestDetail: {},
      F2Long_RM_TestDetail: { LossData: 1 },
      CalibrationDate: 1714545000,
    })
    expect(await signed(3)).toMatchObject({ CalibrationDate: '1714545000123' })
  })
})

test('a job keeps its fields in a file that calls it a job', async () => {
  // Without fake timers this sets only the date, so timers run on as usual.
  vi.setSystemTime('2026-03-01T10:00:00Z')
  const job = copyTemplateJob('MMF')!
  const path = { ProjectName: 'Tower', ProfileName: 'Riser' }
  await storage.writeFile(job, ActionFileType.JOBSETTING, path)
  const { Data } = JSON.parse(await readText('Projects/Tower/Riser/jobsettings.json'))
  expect(Data).toMatchObject({ JobName: job.ProfileName, Limit: { JobType: 'MMF' } })
  expect(Data).not.toHaveProperty('ProfileName')
  // `writeFile` has put the time of the change into `job` itself. The trip through JSON gives the
  // other members the form that they have after being stored.
  expect(await storage.readFile(ActionFileType.JOBSETTING, path)).toEqual({
    ...JSON.parse(JSON.stringify(job)),
    jobModificationTime: Date.parse('2026-03-01T10:00:00Z'),
  })
  vi.useRealTimers()
})

test.each(['', '.', '..', 'a/b', 'a\\b', 'a\0b'])(
  'a name that is no single folder, such as %j, reaches no file',
  async name => {
    await write('Projects/Tower/projectsettings.json', '{}')
    // Paired by index with `kinds`: the first context tries the name as a project, the second as a
    // job within a project whose name is valid.
    const contexts = [{ ProjectName: name }, { ProjectName: 'Tower', ProfileName: name }]
    const kinds = [ActionFileType.PROJECTSETTING, ActionFileType.JOBSETTING]
    for (const [i, context] of contexts.entries()) {
      const kind = kinds[i]!
      await expect(storage.deleteFileOrFolder(kind, context)).rejects.toBeDefined()
      await expect(storage.makeFolder(kind, context)).rejects.toBeDefined()
    }
    // Here the bad name is the target. It is joined to the folder that holds the project, so ".."
    // would point outside it.
    await expect(
      storage.renameFileOrFolder(ActionFileType.PROJECTSETTING, { ProjectName: 'Tower' }, name),
    ).rejects.toBeDefined()
    expect(await files.exists('Marvex/Projects/Tower/projectsettings.json')).toBe(true)
  },
)

describe('the settings of a project', () => {
  const context = { ProjectName: 'Tower' }
  const place = 'Projects/Tower/projectsettings.json'
  const read = () => storage.readFile(ActionFileType.PROJECTSETTING, context)

  test('are made when they are missing, once for all who ask', async () => {
    // Settings are saved only for a project whose folder exists. Without it, both reads would
    // return unsaved settings, each with an identity of its own.
    await storage.makeFolder(ActionFileType.PROJECTSETTING, context)
    const [settings, same] = await Promise.all([read(), read()])
    expect(settings).toMatchObject({ IsLocal: true, Users: {} })
    expect(same).toEqual(settings)
    expect(await read()).toEqual(settings)
  })

  test('of a project that was deleted do not bring it back', async () => {
    expect(await read()).toMatchObject({ IsLocal: true, Users: {} })
    expect(await storage.folderExists(ActionFileType.PROJECTSETTING, context)).toBe(false)
  })

  test('are replaced when nobody can read them; the old text stays beside them', async () => {
    // Text that is cut off fails to parse, which counts as broken. The "-" in `createdBy` below
    // shows that default settings took its place.
    await write(place, '{"Version":2,"Data":{"Users"')
    expect(await read()).toMatchObject({ createdBy: '-' })
    expect(await readText(`${place}.broken`)).toBe('{"Version":2,"Data":{"Users"')
  })

  test('survive a phone that fails to read for once', async () => {
    const Users = { 'ann@example.com': Role.LEADER }
    await storage.writeFile({ Users }, ActionFileType.PROJECTSETTING, context)
    // Fails a single call, after which the real method answers again. If this failure counted as a
    // broken file, defaults would replace the stored users.
    vi.spyOn(files, 'readText').mockRejectedValueOnce(new Error('EIO'))
    await expect(read()).rejects.toThrow('EIO')
    expect((await read()).Users).toEqual(Users)
  })
})

describe('the list of users', () => {
  const ann = { email: 'ann@example.com', name: 'Ann' } as CloudUserEntry
  const bob = { email: 'bob@example.com', name: 'Bob' } as CloudUserEntry
  const save = (...users: CloudUserEntry[]) => storage.writeFile(users, ActionFileType.USERS, {})
  const read = () => storage.readFile(ActionFileType.USERS, {})

  test('is empty at first', async () => expect(await read()).toEqual([]))

  // In the second case `$&` stands for the matched text, so a total of 2 becomes 22. The file
  // still parses, and only the comparison with the number of entries reveals the damage.
  test.each([
    ['cut short', (text: string) => text.slice(0, 40)],
    ['short of an entry', (text: string) => text.replace(/"TotalNumberOfUsers":2/, '$&2')],
  ])('is repaired from its copy when it is %s', async (_, damage) => {
    await save(ann)
    // Saving copies the previous list first, so the copy now holds Ann alone. The repair therefore
    // brings back Ann without Bob.
    await save(ann, bob)
    await write('Users.json', damage(await readText('Users.json')))
    expect(await read()).toEqual([ann])
    await save(ann, bob)
    await write('Users.json', damage(await readText('Users.json')))
    await save(bob)
    // The damaged list did not replace the good copy.
    await write('Users.json', '{')
    expect(await read()).toEqual([ann])
  })

  test('never comes back as that of the organisation before', async () => {
    await save(ann)
    await save(ann, bob)
    // The copy with Ann outlives the deleted list. The next save finds a copy without a list and
    // overwrites it with the new list, so Bob is what a repair finds.
    await storage.deleteFileOrFolder(ActionFileType.USERS, {})
    await save(bob)
    await write('Users.json', '{')
    expect(await read()).toEqual([bob])
  })

  test('is not taken for empty or old when the phone fails to read it for once', async () => {
    await save(ann)
    await save(ann, bob)
    // The copy holds Ann alone at this point, so falling back to it would silently lose Bob.
    vi.spyOn(files, 'readText').mockRejectedValueOnce(new Error('EIO'))
    await expect(read()).rejects.toThrow('EIO')
    expect(await read()).toEqual([ann, bob])
  })

  test('without a copy is empty when nothing can be read of it, and refused when a part can', async () => {
    await write('Users.json', '{')
    expect(await read()).toEqual([])
    // The total says two but one entry is there. Returning Ann alone would let a caller save her
    // as the whole list.
    await write('Users.json', JSON.stringify({ Data: { TotalNumberOfUsers: 2, Users: [ann] } }))
    await expect(read()).rejects.toThrow('incomplete')
  })
})

test('a write that fails tells why, and where', async () => {
  const full = new Error('ENOSPC')
  vi.spyOn(files, 'write').mockRejectedValue(full)
  await expect(
    storage.writeFile(['A-0001'], ActionFileType.LABELS, { ProjectName: 'P', ProfileName: 'J' }),
  ).rejects.toMatchObject({ message: expect.stringContaining('ENOSPC'), cause: full })
})

test('label schemes are listed under the names that they were given', async () => {
  // The context stays empty because the store takes the file name of a scheme from its `Name`.
  const scheme = { Name: 'Floor 1/2_B', Start: 'A', End: 'B' }
  await storage.writeFile(scheme, ActionFileType.LABELSCHEME, {})
  const [file] = await storage.getFileList(ActionFileType.LABELSCHEME, {})
  expect(file?.name).toBe('Floor 1/2_B.json')
})

test('projects, jobs and results go to the recycle bin and back under their names', async () => {
  const job = { ProjectName: 'Tower', ProfileName: 'Riser' }
  const result = { ...job, TestResultName: 'F1$&a/b_c$&Pass*' }
  // In the stored name "/" becomes `_2F` and "*" becomes `_2A`. The underscore introduces these
  // codes, so one in the name itself becomes `_U`.
  const place = 'Projects/Tower/Riser/TestResults/F1$&a_2Fb_Uc$&Pass_2A.json'
  const binned = place.replace('Projects', 'RecycleBin')
  const { RECYCLEDPROJECTS, RECYCLEDJOBS, RECYCLEDTESTRESULT } = ActionFileType
  const { RESTOREPROJECTS, RESTOREJOBS, RESTORETESTRESULT } = ActionFileType
  await write(place, 'measured')
  // Moves the same file at three depths: with its project, with its job and alone. Each round has
  // to put it back, since the next one starts from `place`.
  for (const [away, back, context] of [
    [RECYCLEDPROJECTS, RESTOREPROJECTS, { ProjectName: 'Tower' }],
    [RECYCLEDJOBS, RESTOREJOBS, job],
    [RECYCLEDTESTRESULT, RESTORETESTRESULT, result],
  ] as const) {
    await storage.moveFileOrFolder(away, context, context)
    expect(await readText(binned)).toBe('measured')
    await storage.moveFileOrFolder(back, context, context)
    expect(await readText(place)).toBe('measured')
  }

  await storage.moveFileOrFolder(RECYCLEDTESTRESULT, result, result)
  const purged = Name.LocalPDeleted + result.TestResultName
  // The prefixed name is encoded for the disk as well, and listing the bin has to decode it again.
  // The listing needs only the project and job, not the result.
  await storage.renameFileOrFolder(RECYCLEDTESTRESULT, result, purged)
  const [file] = await storage.getFileList(RECYCLEDTESTRESULT, job)
  expect(file?.name).toBe(`${purged}.json`)
})
