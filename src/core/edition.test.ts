import { expect, test, vi } from 'vitest'
import { buildSettings } from './buildSettings'

const { packageIds, supportEmail } = buildSettings

/** The edition is fixed when the modules load, so each start loads them anew. */
async function startAs(packageId: string) {
  vi.resetModules()
  const { createMemoryPlatform } = await import('../platform/standIns/memory')
  const { setPlatform } = await import('../platform/platform')
  setPlatform(createMemoryPlatform({ device: { packageId } }))
  const { getCopperDeviceLabel, ...edition } = await import('./edition')
  const { Name } = await import('./names')
  const { Path } = await import('../storage/paths')
  return { ...edition, copper: [getCopperDeviceLabel(4), getCopperDeviceLabel()], Name, Path }
}

test.each([
  [packageIds.main, 'MARVEX', 'Marvex', supportEmail.main, ['Tavik', 'Tavik']],
  [packageIds.mainBeta, 'MARVEX', 'Marvex', supportEmail.main, ['Tavik', 'Tavik']],
  ['org.unknown', 'MARVEX', 'Marvex', supportEmail.main, ['Tavik', 'Tavik']],
  [packageIds.partnerIos, 'BROLVIK', 'Tarnello', supportEmail.partner, ['Ombral', 'Copper tester']],
])('the package %s is the edition %s', async (packageId, client, brand, email, copper) => {
  const edition = await startAs(packageId)
  expect(edition).toMatchObject({ appClient: client, SUPPORT_EMAIL: email, copper })
  expect(edition.Name.ProjectFolderName).toBe(brand)
  expect(edition.Path).toMatchObject({
    AppFolderName: brand,
    AssetsPath: `${brand}/MASTER/`,
    ProjectBasePath: 'Projects',
  })
})
