/*
 * The shipped tables of cables, connectors, limits and network applications are checked against
 * each other and against the template jobs, then together with files that a user adds. Shipped
 * rows come from the assets of the platform in memory, user rows from its files under
 * "Marvex/MASTER". Loading fills the lists that the lookups search, so a test loads before it
 * looks something up. Where user files are read in the background, the test waits for the outcome.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '../core/buildSettings'
import { ProfileType } from '../core/constants'
import { deepCopy } from '../core/json'
import { resolveProfileType } from '../core/kinds'
import type { ConnectorModel } from '../core/records'
import { ToastService } from '../core/toastService'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { DefaultProfiles } from '../projects/templateJobs'
import { AppCertificationNetWorkRepo, MPONetworkRepo } from './applicationRepos'
import { CablesRepo } from './cablesRepo'
import { ConnectorsRepo, isConnectorApplicableForProfile } from './connectorsRepo'
import { LimitRepo } from './limitRepo'
import { TRCRepo } from './trcRepo'

const { MMF, SMF, LCU, LPCU, CUPOE, MPOF } = ProfileType

const toast = vi.fn()
let phone: ReturnType<typeof useMemoryPlatform>

// The platform is new for each test, but lists such as `certifications.records` live in their
// modules and outlast it.
beforeEach(() => {
  phone = useMemoryPlatform()
  ToastService.setToastRef(toast)
  toast.mockClear()
})

/** As a spreadsheet on a desktop writes it. */
const addUserFile = (path: string, ...lines: string[]) =>
  phone.files.write(`Marvex/MASTER/${path}`, `\uFEFF${lines.join('\r\n')}\r\n`)

/**
 * Puts a shipped template among the user's files, as if the user had filled it in and saved it.
 */
const addTemplate = async (name: string, folder: string) =>
  phone.files.write(
    `Marvex/MASTER/${folder}/${name}`,
    await phone.assets.readText(`Marvex/CSVFORMAT/${name}`),
  )

/**
 * A text such as "-", which stands for a wavelength without a limit, is no loss here.
 */
const isLoss = (value: unknown) => typeof value === 'number' && value >= 0

// What ships

test.each(Object.values(DefaultProfiles))(
  'the job "$ProfileName" finds its own cable, connector and limit among the choices',
  async job => {
    // The lookups below search what these loads have filled.
    await Promise.all([CablesRepo.loadCable(), CablesRepo.loadCopperCable()])
    await Promise.all([ConnectorsRepo.getConnector(), ConnectorsRepo.getCopperConnector()])
    await LimitRepo.loadLimitCertification()
    const { Cable, Connector, Limit } = job
    const jobType = resolveProfileType(job.ProfileType)!

    const cables = await CablesRepo.getAllValue(Cable.Manufacture, Cable.CableType, jobType)
    const { Name, PerformanceGrade, RefractiveIndex1, NVP, Shielded, PairCombinations } = Cable
    expect(cables).toContainEqual(
      expect.objectContaining(
        deepCopy({ Name, PerformanceGrade, RefractiveIndex1, NVP, Shielded, PairCombinations }),
      ),
    )

    // Connectors of a single- or multimode grade are not offered to MPO jobs.
    const connector = jobType === MPOF ? 'MPO' : Connector.Name
    const connectors = await ConnectorsRepo.getAllValue(Connector.Manufacture, jobType)
    expect(connectors.filter(({ Name }) => Name === connector)).toHaveLength(1)

    // A template job whose limit names no standard has nothing to look up.
    if (Limit.Standard) {
      const limits = await LimitRepo.getStandardType(
        Limit.Standard,
        jobType,
        Cable.PerformanceGrade,
      )
      expect(limits.map(limit => limit.Name)).toContain(Limit.Name)
    }
  },
)

test('every certification limit is complete, and every fiber cable has one', async () => {
  const limits = await LimitRepo.loadLimitCertification()
  for (const limit of limits) {
    const { EndAdapterLoss, AdapterLoss, SpliceLoss, ShortLoss, LongLoss, ...texts } = limit
    const losses = [EndAdapterLoss, AdapterLoss, SpliceLoss, ShortLoss, LongLoss]
    // The limit's name is the message, so that a failure tells which row is incomplete.
    expect(losses.every(isLoss), limit.Name).toBe(true)
    expect(texts).toMatchObject({ Standard: expect.stringMatching(/^(TIA|ISO\/IEC)$/) })
    expect(texts.Category).toBeTruthy()
  }
  for (const cable of await CablesRepo.loadCable()) {
    expect(await LimitRepo.getStandardName(cable.PerformanceGrade)).not.toEqual([])
  }
  // The other way round: a limit whose grade no cable has would never match a job's cable.
  const grades = new Set((await CablesRepo.loadCable()).map(cable => cable.PerformanceGrade))
  expect(limits.filter(({ Type }) => !grades.has(Type!))).toEqual([])
})

/**
 * Makes "3.0" and 3 equal and leaves "-" as it is. An empty cell would become 0.
 */
const toValue = (cell: unknown) => (Number.isNaN(Number(cell)) ? cell : Number(cell))

test('both tables of network applications state the same limits', async () => {
  // One row can name several grades, parted by blanks. "OM3 OM4" would give two rows here, as the
  // other table has one for each grade.
  const evaluated = (await LimitRepo.getAllNetworkMasterData()).flatMap(row =>
    row
      .Fiber_Grade!.split(' ')
      .map(grade => [
        row.Standard,
        grade,
        row.Speed_Grade,
        row.Limit_Name,
        toValue(row.Limit_Fiber_Network_850_1310),
        toValue(row.Limit_Fiber_Network_1300_1550),
        toValue(row.Length),
        grade.startsWith('OM') ? MMF : SMF,
      ]),
  )
  const selectable = await AppCertificationNetWorkRepo.loadNetworkAppCer()
  // `Object.values` compares by position, so the fields and the rows must both come in the same
  // order in the two tables.
  expect(selectable.map(limit => Object.values(limit))).toEqual(evaluated)
  for (const { ShortWL, LongWL, Length } of selectable) {
    // Of the two wavelengths exactly one has a limit.
    expect([ShortWL, LongWL].filter(isLoss)).toHaveLength(1)
    expect(Length).toBeGreaterThan(0)
  }
})

test('a stored result, which names no grade, is judged by the strictest one first', async () => {
  // The grade is cut to its first two letters, "OM" or "OS". The "0" put before a loss turns "-"
  // into "0-", which parses as 0, and leaves "2.6" at 2.6, so `Math.max` picks the wavelength that
  // has a limit.
  const limits = (await LimitRepo.getAllNetworkMasterData()).map(row => ({
    application: `${row.Fiber_Grade!.slice(0, 2)} ${row.Limit_Name}`,
    length: Number(row.Length),
    loss: Math.max(
      Number.parseFloat(`0${row.Limit_Fiber_Network_850_1310}`),
      Number.parseFloat(`0${row.Limit_Fiber_Network_1300_1550}`),
    ),
  }))
  type Limit = (typeof limits)[number]
  const byName = (a: Limit, b: Limit) => a.application.localeCompare(b.application)
  // Stricter means a shorter length, and at equal length a smaller loss.
  const byStrictness = (a: Limit, b: Limit) =>
    byName(a, b) || a.length - b.length || a.loss - b.loss
  // Sorting is stable: by name alone, rows of one name keep the order of the table. Both results
  // agree only if the table itself lists the strictest first.
  expect([...limits].sort(byName)).toEqual([...limits].sort(byStrictness))
})

test('MPO links are judged by single-mode applications, which MPO testers measure', async () => {
  const limits = await MPONetworkRepo.getAllMPONetworkMasterData()
  // The ids count from 0, so the second row ends in 1.
  expect(limits[1]).toEqual({
    Standard: 'IEEE 802.3',
    Source: 'IEEE 802.3bs',
    FiberGrades: 'OS1|OS1a|OS2',
    SpeedGrade: '400G',
    LimitName: '400GBASE-DR4',
    WavelengthNm: '1310',
    RequiredFibers: '8',
    MaxChannelLossDb: '3.0',
    ReachMeters: '500',
    mpo_Id: 'csv-mpo-network-1',
  })
  expect(limits.filter(({ FiberGrades }) => FiberGrades!.includes('OM'))).toEqual([])
})

test('each kind of tester has its limit for reference cords', async () => {
  await TRCRepo.loadTRC()
  expect(await TRCRepo.getAll()).toEqual([
    { Limit: 'TRC', Type: 'MM', ShortWL: 0.1, LongWL: 0.1 },
    { Limit: 'TRC', Type: 'SM', ShortWL: 0.2, LongWL: 0.2 },
  ])
})

test('the partner edition has the same tables', async () => {
  // Modules imported from here on are evaluated anew. The platform has to come from the same new
  // set and be in place before `limitRepo` is imported, or the partner's package id would not
  // reach it.
  vi.resetModules()
  const partnerPlatform = await import('../platform/standIns/memory')
  const { partnerAndroid } = buildSettings.packageIds
  partnerPlatform.useMemoryPlatform({ device: { packageId: partnerAndroid } })
  const partner = await import('./limitRepo')
  // Shows that there really are two instances; otherwise the tables would be compared with
  // themselves.
  expect(partner.LimitRepo).not.toBe(LimitRepo)
  expect(await partner.LimitRepo.getCertificationMasterData()).toEqual(
    await LimitRepo.getCertificationMasterData(),
  )
})

// What the user adds

test.each([
  ['CableFiberDB.csv', 'Cable', () => CablesRepo.loadCable()],
  ['CableMPODB.csv', 'Cable', () => CablesRepo.loadCable()],
  ['CableCuDB.csv', 'Cable', () => CablesRepo.loadCopperCable()],
  ['ConnectorFiberDB.csv', 'Connector', () => ConnectorsRepo.getConnector()],
  ['ConnectorMPODB.csv', 'Connector', () => ConnectorsRepo.getConnector()],
  ['ConnectorCuDB.csv', 'Connector', () => ConnectorsRepo.getCopperConnector()],
])('the template %s, filled in, adds its row and drops no other', async (name, folder, load) => {
  // Loaded before the user's file exists, to have the shipped rows alone for comparison.
  const shipped = await load()
  await addTemplate(name, folder)
  const merged = await load()
  // The user's single row stands at the end, behind the shipped ones in their old order.
  expect(merged.slice(0, -1)).toEqual(shipped)
  expect(merged.at(-1)).toMatchObject({ Manufacture: 'Example Maker' })
})

test('limits of the user join the shipped ones, which come first and win', async () => {
  await addTemplate('Limits_Fiber_Certification.csv', 'Limits')
  // The first row repeats a shipped limit and loses to it. "House; inner" keeps its quoted
  // semicolon, and its "2,50" is read as 2.50. The empty row, the one without losses, the one with
  // a date for a loss and the one cut short are all dropped.
  await addUserFile(
    'Limits/own.csv',
    ' Limit Name ;Standard;Type;End Adapter Loss;Adapter Loss;Splice Loss;Loss 850/1310;Loss 1300/1550',
    'TIA-568.3-E MultiMode REF Grade;TIA;OM4;9;9;9;9;9',
    '"House; inner";Custom;OM4;0,75;0.75;0;2,50;-',
    'Any grade;Custom;;1;1;1;1;1',
    ';;;;;;;',
    'No losses;Custom;OM4;;;;;',
    'A date;Custom;OM4;0.5;0.5;0.3;03. Feb;1.5',
    'Cut off;Custom',
  )
  const shipped = await LimitRepo.loadLimitCertification()
  // Loading resolves before the user's files are read, so the lookup is repeated until they have
  // joined. An MPO job without a grade is given the limits of every family.
  await vi.waitFor(async () => {
    const own = await LimitRepo.getStandardType('Custom', MPOF)
    expect(own.map(({ Name, Type, ShortLoss }) => [Name, Type, ShortLoss]).sort()).toEqual([
      ['Any grade', '', '1'],
      ['Example Multimode Limit', 'OM4', '3.0'],
      ['House; inner', 'OM4', '2.50'],
    ])
  })
  // The list handed out earlier must not grow when the user's limits join.
  expect(shipped.at(-1)).not.toMatchObject({ Standard: 'Custom' })
  // The grade is trimmed and put in capitals before comparing. The loss is the shipped 3, not the
  // user's 9.
  const [first] = await LimitRepo.getStandardType('TIA', MMF, ' om4 ')
  expect(first).toMatchObject({ ShortLoss: 3 })
})

test('a cable of the user counts as new by its maker, name and grade', async () => {
  const shipped = await CablesRepo.loadCable()
  const header = 'Cable Name,Manufacturer Name,Cable Type,Refractive Index 1,Refractive Index 2'
  // The first row has the maker, name and grade of a shipped cable and is left out, though its
  // indices are its own. The second differs in grade alone and is added.
  await addUserFile(
    'Cable/own.csv',
    `${header},Performance Grade`,
    'MultiMode OM4,Generic MMF,MMF,1.5,1.5,OM4',
    'MultiMode OM4,Generic MMF,MMF,1.5,1.5,OM5',
  )
  expect((await CablesRepo.loadCable()).slice(shipped.length)).toMatchObject([
    { PerformanceGrade: 'OM5', RefractiveIndex1: '1.5' },
  ])
  expect(await CablesRepo.getAllName(MPOF, MPOF)).toHaveLength(2)
  expect(await CablesRepo.getAllName(SMF, SMF)).toEqual([{ Manufacturer_Name: 'Generic SMF' }])
})

test('copper cables of the user are read whatever their file is called', async () => {
  const template = await phone.assets.readText('Marvex/CSVFORMAT/CableCuDB.csv')
  // "72,5" is read as 72.5 and an empty impedance becomes 0, but a row without its number of pairs
  // is dropped.
  await addUserFile(
    'Cable/copper.csv',
    template,
    'Half a cable,Example Maker,UTP,Unshielded,"72,5",,CAT6,2,',
    'Unknown pairs,Example Maker,UTP,Unshielded,72,100,CAT6,,',
  )
  // A fiber file in the same folder must not get in the way of the copper ones.
  await addTemplate('CableFiberDB.csv', 'Cable')
  await CablesRepo.loadCopperCable()
  expect(await CablesRepo.getAllValue('Example Maker', 'UTP', LCU)).toMatchObject([
    { NVP: 74, PairCombinations: '12  36  45  78' },
    { NVP: 72.5, Impedance: 0, NoOfPairs: '2' },
  ])
})

test('a corrected file counts, whatever it is called', async () => {
  const template = await phone.assets.readText('Marvex/CSVFORMAT/CableFiberDB.csv')
  await addUserFile('Cable/a.csv', template)
  // Both files describe the same cable, so one has to win. Each try writes "b.csv" again, until
  // its 1.5 replaces the 1.483 of "a.csv".
  await vi.waitFor(async () => {
    await addUserFile('Cable/b.csv', template.replace('1.483', '1.5'))
    await CablesRepo.loadCable()
    const [cable] = await CablesRepo.getAllValue('Example Maker', MMF, MMF)
    expect(cable).toMatchObject({ RefractiveIndex1: '1.5' })
  })
})

test('an unreadable file of the user is told, and the shipped rows serve', async () => {
  await addTemplate('CableFiberDB.csv', 'Cable')
  await addTemplate('ConnectorFiberDB.csv', 'Connector')
  await addTemplate('Limits_Fiber_Certification.csv', 'Limits')
  // Reading the user's files fails from here on, while the shipped tables come from `phone.assets`
  // and can still be read.
  vi.spyOn(phone.files, 'readText').mockRejectedValue(new Error('EIO'))

  await expect(CablesRepo.loadCable()).rejects.toThrow('EIO')
  await expect(ConnectorsRepo.getConnector()).rejects.toThrow('EIO')
  // This one resolves, because the user's limits are read without being awaited and their failure
  // is shown as a message only.
  await LimitRepo.loadLimitCertification()
  await vi.waitFor(() => expect(toast).toHaveBeenCalledTimes(4))
  // Just the kind of message and the first word that names a table are compared, so the wording
  // may change.
  expect(
    toast.mock.calls.map(([text, kind]) => [kind, /(cable|connector|limit)/.exec(text)![0]]),
  ).toEqual([
    ['error', 'cable'],
    ['error', 'cable'],
    ['error', 'connector'],
    ['error', 'limit'],
  ])
  expect(await CablesRepo.getAllValue('Generic MMF', MMF, MMF)).toHaveLength(5)
  expect(await ConnectorsRepo.getAllName(MPOF)).toEqual([{ Manufacture: 'Generic' }])
})

// "OS2/OM4" names both families and counts as single-mode. "SMF" is not taken for a grade, so it
// serves all fiber jobs, as a missing grade does.
test.each([
  ['OM4', [MMF]],
  [' mm ', [MMF]],
  ['OS2', [SMF]],
  ['SM', [SMF]],
  ['OS2/OM4', [SMF]],
  ['SMF', [MMF, SMF, MPOF]],
  ['', [MMF, SMF, MPOF]],
  [undefined, [MMF, SMF, MPOF]],
])('a fiber connector of grade "%s" serves %o', (PerformanceGrade, jobTypes) => {
  // The connector's own type stays MMF throughout, yet "OS2" serves SMF: the grade decides.
  const connector = { PerformanceGrade, ProfileType: MMF } as ConnectorModel
  // LCU, LPCU and CUPOE are asked as well, to show that no grade opens them to a fiber connector.
  const served = [MMF, SMF, MPOF, LCU, LPCU, CUPOE].filter(jobType =>
    isConnectorApplicableForProfile(connector, jobType),
  )
  expect(served).toEqual(jobTypes)
})
