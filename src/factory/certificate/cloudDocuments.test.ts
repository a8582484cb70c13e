/*
 * Checks when the texts of certificates are fetched again and what is kept when that fails. The
 * network is switched by hand, and a spy around the real read of the in-memory cloud counts the
 * fetches, while the store shows what was kept.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { store } from '../../core/store'
import type { DocumentStore } from '../../platform/documentStore'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { followCertificateReportConfig, setCertificateDocuments } from './cloudDocuments'

const kept = () => store.getState().certificateReportConfigInfo.config.countryOfManufacture

test('the texts of certificates are renewed at the start and whenever the network returns', async () => {
  const { network, cloudDatabase } = useMemoryPlatform()
  const texts = { countryOfManufacture: 'Norway' }
  cloudDatabase.collections.appConfig = { noxelCalibrationCertificateReport: texts }
  const documents = cloudDatabase.open()
  const read = vi.fn<DocumentStore['read']>(documents.read)
  setCertificateDocuments({ ...documents, read })
  onTestFinished(followCertificateReportConfig())
  await vi.waitFor(() => expect(kept()).toBe('Norway'))

  // Being online twice in a row is no return of the network, so nothing is read again.
  network.setOnline(true)
  expect(read).toHaveBeenCalledOnce()
  network.setOnline(false)
  texts.countryOfManufacture = 'Chile'
  network.setOnline(true)
  // A network that comes and goes while they are fetched asks for them no second time.
  network.setOnline(false)
  // This return falls into a fetch that is still running and is dropped, which makes two reads in
  // all instead of three.
  network.setOnline(true)
  await vi.waitFor(() => expect(kept()).toBe('Chile'))
  expect(read).toHaveBeenCalledTimes(2)

  network.setOnline(false)
  // The read is now refused, so it is counted but the texts kept before stay.
  cloudDatabase.closed = 'appConfig'
  network.setOnline(true)
  await vi.waitFor(() => expect(read).toHaveBeenCalledTimes(3))
  expect(kept()).toBe('Chile')
})
