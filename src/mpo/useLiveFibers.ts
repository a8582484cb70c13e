import { useEffect, useState } from 'react'
import { CurrentSettingsInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { isMPOWiremap } from '../core/records'
import { useAppSelector } from '../core/store'
import { nextFiberRows, noFibers } from './fiberRows'

/** The fibers that the connected MPO tester reports. */
export function useLiveFibers() {
  const wiremap = useAppSelector(state => state.fiberDeviceWireMap.wiremapStatus)
  const [fibers, setFibers] = useState(noFibers)
  const job = useCurrent(() => CurrentProfile)
  const unit = useCurrent(() => CurrentSettingsInfo.unitValue)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the rows hold lengths in the user's unit
  useEffect(() => {
    if (isMPOWiremap(wiremap)) setFibers(previous => nextFiberRows(previous, wiremap, job))
  }, [wiremap, unit, job])
  return fibers
}
