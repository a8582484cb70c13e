import { useCallback, useState } from 'react'
import { updateLevels } from '../core/batteryLevels'
import { CurrentDeviceInfo } from '../core/current'
import { logInfo, toJson } from '../core/log'
import { useCurrent } from '../core/readers'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { onTesterEvent } from '../drivers/testerEvents'
import { refreshBattery, startBatteryNotification } from '../tester/batteryWatch'
import { useFocusEffect } from '../ui/navigation'

/** "charge": too little for an update. "plugIn": enough as long as the tester is charged. */
export type BatteryWarning = 'charge' | 'plugIn' | undefined

export function judgeBattery(
  percentage: number,
  isCharging: boolean | undefined,
  isCopper: boolean,
): BatteryWarning {
  const level = isCopper ? updateLevels.copper : updateLevels.fiber
  if (isCharging === undefined || percentage > level) return undefined
  return isCharging ? 'plugIn' : 'charge'
}

const logEnd = (name: string) => (error: unknown) =>
  // The tester may be gone already.
  logInfo(`Error stop Battery ${name} Notification | ${toJson(error)}`)

/** Follows the battery while the screen is seen: a tester must not run out of power half-way. */
export function useBatteryGate(): BatteryWarning {
  const [isCharging, setCharging] = useState<boolean>()
  const tester = useCurrent(() => CurrentDeviceInfo.IsConnected && CurrentDeviceInfo.SerialNumber)
  useFocusEffect(
    useCallback(() => {
      if (tester === false) return
      const take = (state: number | null | undefined) => {
        if (state != null) setCharging(state !== 0)
      }
      const listener = onTesterEvent('BATTERY_POWER_STATUS', take)
      // The charge first: many testers tell it only when it changes. The start of the reports tells the
      // charging state of the moment.
      void refreshBattery().then(() => startBatteryNotification({ isTold: false }))
      return () => {
        listener.remove()
        setCharging(undefined)
        const manager = DeviceManagerProxy()
        manager.stopBatteryRemainingNotification().catch(logEnd('Remaining'))
        manager.stopBatteryStatusNotification().catch(logEnd('Status'))
      }
    }, [tester]),
  )
  return useCurrent(() =>
    judgeBattery(
      CurrentDeviceInfo.BatteryPercentage,
      isCharging,
      CurrentDeviceInfo.CopperTesterON === true,
    ),
  )
}
