/*
 * Checks which connectors each type of job is offered, and the order in which their makers are
 * listed. The lookups read the job from CurrentProfile, so every test sets it first, on a new
 * in-memory platform.
 */
import { beforeEach, expect, test } from 'vitest'
import { ProfileType } from '../../core/constants'
import { setCurrentProfile } from '../../core/currentProfile'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ConnectorsRepo } from '../../repositories/connectorsRepo'
import { findConnectorMakers, findConnectors } from './connectors'

const { MMF, SMF, ATF, LPCU, MPOF } = ProfileType

let phone: MemoryPlatform

beforeEach(() => {
  phone = useMemoryPlatform()
})

test.each([
  [MMF, ['LC', 'SC', 'ST', 'FC', 'MPO', 'MPO/APC']],
  [ATF, ['LC', 'SC', 'ST', 'FC', 'MPO', 'MPO/APC']],
  [SMF, ['LC', 'LC/APC', 'SC', 'SC/APC', 'ST', 'FC', 'MPO', 'MPO/APC']],
  [MPOF, ['SC', 'ST', 'FC', 'MPO', 'MPO/APC']],
  [LPCU, ['CAT 5e', 'CAT 6', 'CAT 6A', 'CAT 7 GG45', 'CAT 8'].map(name => `Generic ${name}`)],
])('a job of type %s takes connectors of its own kind', async (type, names) => {
  setCurrentProfile(copyTemplateJob(type)!)
  const connectors = await findConnectors('Generic')
  // toEqual compares the order as well, so the lists above also fix the sequence in which
  // connectors are offered.
  expect(connectors.map(connector => connector.Name)).toEqual(names)
})

test('only the maker that is just called generic stands before the others', async () => {
  // The pattern for connectors has to match the whole name: 'GENERIC' goes to the front, while
  // 'Generic Plus' is sorted between 'Alpha' and the rest.
  const makers = ['zeta', 'GENERIC', 'Generic Plus', 'Alpha']
  const rows = makers.map(maker => `Snap,${maker},SC,`)
  const header = 'Connector Name,Manufacturer Name,Connector Type,Performance Grade'
  await phone.files.write('Marvex/MASTER/Connector/own.csv', [header, ...rows].join('\n'))
  // Rows left by earlier tests would keep the lookup from reading the new file by itself.
  await ConnectorsRepo.getConnector()
  setCurrentProfile(copyTemplateJob(MMF)!)
  expect(await findConnectorMakers()).toEqual([
    ...['Generic', 'GENERIC'],
    ...['Alpha', 'Generic Plus', 'NORDEN', 'zeta'],
  ])
})
