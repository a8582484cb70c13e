import { DeviceRole } from '../../../core/constants'
import { CurrentDeviceInfo } from '../../../core/current'
import { useCurrent } from '../../../core/readers'
import { useAppSelector } from '../../../core/store'
import { NoTester } from '../../../tester/NoTester'
import { HomeBottomTabInner } from '../../../ui/BottomBar'
import { CustomScreen } from '../../../ui/CustomScreen'
import { HeaderComponentWithProjectAndProfile } from '../../../ui/HeaderComponentWithProjectAndProfile'
import { ChannelView } from './ChannelView'
import { FiberView } from './FiberView'
import styles from './MPOLSPMScreen.module.css'

declare module '../../../ui/navigation' {
  interface Routes {
    MPOLSPMScreen: undefined
  }
}

/** The main tester compares all fibers with its reference, the far one works on single channels. */
export default function MPOLSPMScreen() {
  const tester = useCurrent(() => {
    const { IsConnected, MacAddress } = CurrentDeviceInfo
    return IsConnected ? (MacAddress ?? '') : undefined
  })
  const role = useAppSelector(state => state.fiberDeviceWireMap.deviceRole)
  const isFarEnd = useCurrent(() => CurrentDeviceInfo.MPOTesterON) && role === DeviceRole.Remote
  return (
    <CustomScreen isSafe>
      <HeaderComponentWithProjectAndProfile />
      {tester === undefined ? (
        <main className={styles.content} data-testid="MPOLSPMScreen">
          <NoTester />
        </main>
      ) : isFarEnd ? (
        <ChannelView key={tester} />
      ) : (
        <FiberView key={tester} />
      )}
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
