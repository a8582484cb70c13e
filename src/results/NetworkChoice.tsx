import { useState } from 'react'
import { Status } from '../core/constants'
import type { MPOTestResult, TestResultModel } from '../core/records'
import { hasCordLimits } from '../measurement/jobLimits'
import { FiberNetwork, type NetworkResult } from './FiberNetwork'

/** An application may be judged more than once. */
export type JudgedNetworks = readonly Partial<NetworkResult>[]

/** Each application once, with its first verdict. */
function distinct(results: JudgedNetworks): NetworkResult[] {
  const rows = new Map<string, NetworkResult>()
  for (const { Limit_Name, RESULT = '' } of results) {
    if (Limit_Name && !rows.has(Limit_Name)) rows.set(Limit_Name, { Limit_Name, RESULT })
  }
  return [...rows.values()]
}

interface NetworkChoiceProps {
  networks: JudgedNetworks
  /** Leaves out the failed ones. */
  onlyPass: boolean
}

/** The network applications of a link, of which the user chooses the ones to see. */
export function NetworkChoice({ networks, onlyPass }: NetworkChoiceProps) {
  const [filter, setFilter] = useState<string>(onlyPass ? Status.PASS : 'All')
  return (
    <FiberNetwork
      filterData={distinct(networks).filter(({ RESULT }) => filter === 'All' || RESULT === filter)}
      onlyPass={onlyPass}
      checkRadioForNetwork={setFilter}
      defaultselected={filter}
    />
  )
}

/** The view of a result's applications; a reference cord is for none. */
export function showNetworks(
  { ProjectProfileDetail: job }: Pick<TestResultModel | MPOTestResult, 'ProjectProfileDetail'>,
  networks: JudgedNetworks,
  /** Of a stored result only those are known that it carries, if it carries any. */
  isStored: boolean,
) {
  if (hasCordLimits({ job }) || !(isStored || networks.length > 0)) return undefined
  return <NetworkChoice networks={networks} onlyPass={isStored} />
}
