import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileType } from '../../core/constants'
import { strings } from '../../i18n/strings'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { CablesRepo } from '../../repositories/cablesRepo'
import { LimitRepo } from '../../repositories/limitRepo'
import { getFileName } from '../../storage/fileNames'
import { importMasterData, type Refusal } from './importMasterData'
import {
  findKind,
  type MasterDataKey,
  masterDataKeys,
  masterDataKinds,
  storedTextOf,
} from './masterDataKinds'

let phone: MemoryPlatform

beforeEach(async () => {
  phone = useMemoryPlatform()
  await CablesRepo.loadCable()
})

type Content = string | Uint8Array<ArrayBuffer>

const fileOf = (content: Content, { name = 'own.csv', type = '' } = {}) =>
  new File([content], name, { type })

const readTemplate = (key: MasterDataKey) =>
  phone.assets.readText(`Marvex/CSVFORMAT/${masterDataKinds[key].template}`)

const listStored = async () => {
  const folders = ['Cable', 'Connector', 'Limits'].map(name => `Marvex/MASTER/${name}`)
  const there = await Promise.all(folders.map(folder => phone.files.exists(folder)))
  const lists = await Promise.all(folders.filter((_, i) => there[i]).map(phone.files.list))
  return lists.flat().map(({ path }) => path.replace('Marvex/MASTER/', ''))
}

test.each(masterDataKeys)('the template for %s can be imported as it is', async key => {
  const file = fileOf(await readTemplate(key), { type: 'text/csv' })
  expect(await importMasterData(key, file)).toMatchObject({ name: 'own.csv', rows: 1, added: 1 })
  expect(await listStored()).toHaveLength(1)
})

const heading = (
  'Limit Name,Standard,Type,End Adapter Loss,Adapter Loss,Splice Loss,' +
  'Loss 850/1310,Loss 1300/1550,Category'
).split(',')
const limits = (rows: string[][], separator = ',') =>
  [heading, ...rows].map(cells => cells.join(separator)).join('\r\n')
const own = ['Küche', 'Own', 'OM4', '0.5', '0.75', '0.3', '3', '1.5', 'House']
const latin = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0))

test.each<[name: string, file: Content, rows?: number, added?: number]>([
  ['commas', limits([own])],
  ['semicolons and a comma in the numbers', limits([own.map(cell => cell.replace('.', ','))], ';')],
  ['tabs', limits([own], '\t')],
  ['a byte order mark, and quotes', `\uFEFF${limits([own]).replace(/[^,\r\n]+/g, '"$&"')}`],
  ['the old character set of a computer', latin(limits([own]))],
  ['a grade in small letters', limits([own.with(2, 'om4')])],
  [
    'a further column and empty lines',
    limits([[...own, 'x'], [], ['', ' ']]).replace('Category', 'Category,Remark'),
  ],
  [
    'some rows that are known, repeated, or have no number',
    limits([
      own,
      own,
      ['TIA-568.3-E MultiMode REF Grade', 'TIA', 'OM4', ...own.slice(3)],
      own.with(3, 'n/a').with(0, 'No number'),
    ]),
    4,
  ],
])('limits are read from a file with %s', async (_, content, rows = 1, added = 1) => {
  expect(await importMasterData('LIMITCERTIFICATIONS', fileOf(content))).toEqual({
    name: 'own.csv',
    rows,
    added,
    gradesWithoutCable: [],
  })
  await vi.waitFor(async () => {
    const [limit] = await LimitRepo.getStandardType('Own', ProfileType.MMF, 'OM4')
    const { Name, EndAdapterLoss, LongLoss, Category } = limit!
    expect([Name, EndAdapterLoss, LongLoss, Category]).toEqual(['Küche', '0.5', '1.5', 'House'])
  })
})

test('limits of a grade that no cable has are kept, and the grade is told', async () => {
  const file = fileOf(limits([own, own.with(2, 'OM 4'), own.with(2, 'OM6')]))
  expect(await importMasterData('LIMITCERTIFICATIONS', file)).toMatchObject({
    added: 3,
    gradesWithoutCable: ['OM 4', 'OM6'],
  })
  await importMasterData('CABLE', fileOf(`${cable}\nNew,Own,MMF,1.5,1.5,om6,3,1`))
  expect(await importMasterData('MPOLIMITCERTIFICATIONS', file)).toMatchObject({
    gradesWithoutCable: ['OM 4'],
  })
  await vi.waitFor(async () => {
    expect(await LimitRepo.getStandardType('Own', ProfileType.MMF, 'OM6')).toHaveLength(1)
  })
})

const cable = masterDataKinds.CABLE.list.headers.join()
const copper = (pairs: string) =>
  `${masterDataKinds.COPPERCABLE.list.headers}\nHouse,Own,UTP,Unshielded,70,100,CAT6,${pairs}`

test.each<[name: string, key: MasterDataKey, content: string, refusal: Refusal, file?: object]>([
  ['a spreadsheet', 'CABLE', 'PK\u0003\u0004\0', 'INVALIDFILETYPE', { name: 'own.xlsx' }],
  ['a spreadsheet called a table', 'CABLE', 'PK\u0003\u0004\0', 'INVALIDFILETYPE'],
  ['a text', 'CABLE', cable, 'INVALIDFILETYPE', { name: 'own.txt', type: 'text/plain' }],
  ['an empty file', 'CABLE', '', 'FAILDDESCRIPTION'],
  ['a heading alone', 'CABLE', cable, 'FAILDDESCRIPTION'],
  ['rows that all lack a column', 'CABLE', `${cable}\na,b,MMF,1.5,1.5,OM4`, 'FAILDDESCRIPTION'],
  ['limits in place of cables', 'CABLE', limits([own]), 'FAILDDESCRIPTION'],
  [
    'limits without a category',
    'LIMITCERTIFICATIONS',
    limits([own]).replace(',Category', ''),
    'FAILDDESCRIPTION',
  ],
  [
    'limits without a number',
    'LIMITCERTIFICATIONS',
    limits([own.with(6, 'three')]),
    'NOUSABLEROWS',
  ],
  // Spreadsheets take a point for that of a thousand, drop a comma, round, and shorten long numbers.
  ['an index in thousands', 'CABLE', `${cable}\na,b,MMF,1483,1478,OM4,3,1`, 'NOUSABLEROWS'],
  ['a rounded index', 'CABLE', `${cable}\na,b,MMF,1,1,OM4,3,1`, 'NOUSABLEROWS'],
  ['a loss without its comma', 'LIMITCERTIFICATIONS', limits([own.with(4, '75')]), 'NOUSABLEROWS'],
  ['shortened pairs', 'COPPERCABLE', copper('4,1.2E+07'), 'NOUSABLEROWS'],
  ['fewer pairs than there are', 'COPPERCABLE', copper('4,12 36'), 'NOUSABLEROWS'],
  [
    'limits of reference cords',
    'LIMITCERTIFICATIONS',
    limits([own.with(0, 'TRC')]),
    'NOUSABLEROWS',
  ],
  ['a type that no job has', 'CABLE', `${cable}\na,b,Fiber,1.5,1.5,OM4,3,1`, 'NOUSABLEROWS'],
])('nothing is kept of %s', async (_, key, content, refusal, file) => {
  expect(await importMasterData(key, fileOf(content, file))).toEqual({ refusal })
  expect(await listStored()).toEqual([])
})

test.each(['4,12364578', '2,"12,36"', '2,', '1,1'])('copper pairs "%s" are read', async pairs => {
  const outcome = await importMasterData('COPPERCABLE', fileOf(copper(pairs)))
  expect(outcome).toMatchObject({ added: 1 })
})

test('a file replaces that of its name, but copper cables no fiber cables', async () => {
  const fiber = (name: string) => fileOf(`${cable}\n${name},Own,MMF,1.5,1.5,OM4,3,1`)
  await importMasterData('CABLE', fiber('First'))
  await importMasterData('COPPERCABLE', fileOf(copper('4,')))
  await importMasterData('COPPERCABLE', fileOf(copper('2,')))
  await importMasterData('MPOCABLE', fiber('Second'))
  const cablesFor = (jobType: ProfileType) =>
    CablesRepo.getAllValue('Own', ProfileType.MMF, jobType)
  expect(await cablesFor(ProfileType.MMF)).toMatchObject([{ Name: 'Second' }])
  expect(await cablesFor(ProfileType.LPCU)).toMatchObject([{ NoOfPairs: '2' }])
})

test('names that no phone takes are shortened, and files still told apart', async () => {
  const nameOf = (ending: string) => `${'ü'.repeat(124)}${ending}.csv`
  const fiber = `${cable}\nFirst,Own,MMF,1.5,1.5,OM4,3,1`
  for (const name of ['a', 'ab', 'abc', 'abd', 'abc'].map(nameOf)) {
    await importMasterData('CABLE', fileOf(fiber, { name }))
  }
  await importMasterData('COPPERCABLE', fileOf(copper('4,'), { name: nameOf('a') }))
  const stored = await listStored()
  expect(stored).toHaveLength(5)
  expect(stored).toContain(`Cable/${nameOf('a')}`)
  for (const path of stored) {
    expect(path).toMatch(/\.csv$/)
    expect(new TextEncoder().encode(getFileName(path)).length).toBeLessThanOrEqual(255)
  }
})

test('a full disk is no success', async () => {
  vi.spyOn(phone.files, 'apply').mockRejectedValue(new Error('ENOSPC'))
  const file = fileOf(await readTemplate('CABLE'))
  await expect(importMasterData('CABLE', file)).rejects.toThrow('ENOSPC')
  await CablesRepo.loadCable()
  expect(await CablesRepo.getAllValue('Example Maker', ProfileType.MMF, ProfileType.MMF)).toEqual(
    [],
  )
})

test('the kind that was chosen stays chosen in another language', () => {
  const english = strings.MasterDataScreen
  strings.MasterDataScreen = { ...english, MPOCABLE: 'MPO-Kabel' }
  expect(['MPO Cable', 'MPO-Kabel', 'Select'].map(findKind)).toEqual([
    'MPOCABLE',
    'MPOCABLE',
    undefined,
  ])
  expect(storedTextOf('MPOCABLE')).toBe('MPO Cable')
  strings.MasterDataScreen = english
})
