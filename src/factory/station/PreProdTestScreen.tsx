import { useEffect, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { CommonActions, hasRoute, useNavigation } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { CalibrationAllData } from '../calibration/calibrationData'
import { disconnectDeviceUnderTest } from '../deviceUnderTest'
import { CopperView } from './CopperView'
import { FiberView } from './FiberView'
import styles from './PreProdTestScreen.module.css'
import { StationNotices } from './StationNotices'
import { StationPopups } from './StationPopups'
import { Station } from './station'

declare module '../../ui/navigation' {
  interface Routes {
    PreProdTestScreen:
      | { CalibrationAllData?: CalibrationAllData; isPreProductionEnable?: boolean }
      | undefined
  }
}

type Destination = 'scan' | 'home'

/** Without it a copper device cannot begin. */
function MissingDocument({ station, onLeave }: { station: Station; onLeave: () => unknown }) {
  const problem = useLiveValue(station.document.state, state => state.problem)
  const title = strings.SetReference.ALERTTITLE
  return (
    problem && (
      <PopupModalComponent labelName={title} descriptionName={problem} onpressOK={onLeave} />
    )
  )
}

/** The maker's bench: puts one new device through its tests. */
export default function PreProdTestScreen() {
  const navigation = useNavigation()
  const [station] = useState(() => new Station())
  useEffect(() => station.open(), [station])
  const [destination, setDestination] = useState<Destination>()

  const go = (to: Destination) => {
    if (to === 'home') return navigation.navigate('NewHomeScreen')
    // There the next device is found.
    return hasRoute('PreProdBleScanScreen')
      ? navigation.dispatch(CommonActions.navigate('PreProdBleScanScreen'))
      : navigation.goBack()
  }
  const leave = (to: Destination) => {
    if (to === 'home') logInfo('Moved  from Pre Prod Test screen to new home screen')
    if (station.isThere) setDestination(to)
    else go(to)
  }
  const disconnect = async (to: Destination) => {
    const hasGone = await station.leave(disconnectDeviceUnderTest)
    setDestination(undefined)
    if (hasGone) return go(to)
    return ToastService.show(strings.Toast.FAILEDTODEVICEDISCONNECT, 'error', ToastTime.LONG)
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.bleText.PREPRODTEST} />
      <main className={styles.cards} data-testid="PreProdTestScreen">
        <StationNotices station={station} />
        {station.isCopper ? <CopperView station={station} /> : <FiberView station={station} />}
      </main>
      <BackBottomComponent onclickBack={() => leave('scan')} onclickHome={() => leave('home')} />
      <StationPopups station={station} />
      <MissingDocument station={station} onLeave={() => disconnect('scan')} />
      {destination && (
        <PopupModalComponent
          labelName={strings.Home_screen.ALERTTITLE}
          descriptionName={strings.Home_screen.ALERTDESCRIPTION}
          onpressOK={() => disconnect(destination)}
          onpressCancel={() => setDestination(undefined)}
        />
      )}
    </CustomScreen>
  )
}
