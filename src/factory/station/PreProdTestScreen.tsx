import { useEffect, useState } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { strings } from '../../i18n/strings'
import { BackBottomComponent } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import { useNavigation, useRoute } from '../../ui/navigation'
import { OfflineNote, useInternetConnection } from '../../ui/OfflineNote'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import type { CalibrationAllData } from '../calibration/calibrationData'
import { disconnectDeviceUnderTest } from '../deviceUnderTest'
import { CopperView } from './CopperView'
import { FiberView } from './FiberView'
import { ExportButton, UploadButton } from './HandOver'
import styles from './PreProdTestScreen.module.css'
import { StationHeader } from './StationHeader'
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
  const { params } = useRoute<'PreProdTestScreen'>()
  const [station] = useState(() => new Station())
  useEffect(() => station.open(), [station])
  const isOnline = useInternetConnection()
  /** Where the next disconnect leads. */
  const [destination, setDestination] = useState<Destination>('home')
  const [isAsking, setAsking] = useState(false)

  const go = (to: Destination) => {
    if (to === 'home') return navigation.navigate('NewHomeScreen')
    // There the next device is found.
    return navigation.navigate('PreProdBleScanScreen')
  }
  const leave = (to: Destination) => {
    if (to === 'home') logInfo('Moved  from Pre Prod Test screen to new home screen')
    setDestination(to)
    if (station.isThere) setAsking(true)
    else go(to)
  }
  const disconnect = async (to = destination) => {
    // The operator may have left by himself, right after the file was saved.
    if (!navigation.isFocused()) return
    const hasGone = await station.leave(disconnectDeviceUnderTest)
    setAsking(false)
    setDestination('home')
    if (hasGone) return go(to)
    return ToastService.show(strings.Toast.FAILEDTODEVICEDISCONNECT, 'error', ToastTime.LONG)
  }
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={strings.bleText.PREPRODTEST} />
      <main className={styles.cards} data-testid="PreProdTestScreen">
        <StationHeader station={station} onDisconnect={() => setAsking(true)} />
        <StationNotices station={station} isOnline={isOnline} onLeave={() => leave('scan')} />
        {station.isCopper ? <CopperView station={station} /> : <FiberView station={station} />}
      </main>
      {!isOnline && <OfflineNote />}
      <div className={styles.foot}>
        {station.isCopper ? (
          <UploadButton station={station} onLeave={disconnect} />
        ) : (
          <ExportButton
            station={station}
            calibrationData={params?.CalibrationAllData}
            onLeave={disconnect}
          />
        )}
      </div>
      <BackBottomComponent onclickBack={() => leave('scan')} onclickHome={() => leave('home')} />
      <StationPopups station={station} />
      <MissingDocument station={station} onLeave={() => disconnect('scan')} />
      {isAsking && (
        <PopupModalComponent
          labelName={strings.Home_screen.ALERTTITLE}
          descriptionName={strings.Home_screen.ALERTDESCRIPTION}
          onpressOK={() => disconnect()}
          onpressCancel={() => setAsking(false)}
        />
      )}
    </CustomScreen>
  )
}
