import { useState } from 'react'
import { Status } from '../core/constants'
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
