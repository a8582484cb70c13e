// Which connectors a job can take.
import type { ProfileType } from '../../core/constants'
import { isCopperJob } from '../../core/kinds'
import type { ConnectorModel } from '../../core/records'
import { ConnectorsRepo } from '../../repositories/connectorsRepo'
import { findForJob, sortMakers } from './choices'

/**
 * Copper and fiber connectors are read separately. findForJob calls this only after a lookup
 * without rows.
 */
const reload = (family: ProfileType) =>
  isCopperJob({ ProfileType: family })
    ? ConnectorsRepo.getCopperConnector()
    : ConnectorsRepo.getConnector()

/** The makers of connectors for the current job, with those of no maker in particular first. */
export async function findConnectorMakers(): Promise<readonly string[]> {
  const makers = await findForJob({
    find: family => ConnectorsRepo.getAllName(family),
    reload,
    log: {
      found: 'Get All connectors.',
      notFound: 'Manufacturers name is not found in Connectors.',
    },
  })
  // Anchored at both ends, so a maker called 'Generic Plus' is sorted by name with the others.
  return sortMakers(
    makers.map(maker => maker.Manufacture),
    /^generic$/i,
  )
}

/**
 * Gives an empty list when the maker has no rows even after a reload, and rejects when that reload
 * failed.
 */
export const findConnectors = (maker: string): Promise<readonly ConnectorModel[]> =>
  findForJob({
    // The family alone narrows the rows; the connector that the job has now plays no part.
    find: family => ConnectorsRepo.getAllValue(maker, family),
    reload,
    log: {
      found: `The Connectors type is displayed according to the Connectors selected. | ${maker}`,
      notFound: "The manufacturer's name Details not found in selected Connectors.",
    },
  })
