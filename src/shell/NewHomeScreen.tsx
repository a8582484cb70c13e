import { useCallback, useEffect } from 'react'
import { ManagementCards } from '../accounts/ManagementCards'
import { MemberNeeds } from '../accounts/MemberNeeds'
import { TopHeaderComponent } from '../accounts/TopHeaderComponent'
import { store, useAppSelector } from '../core/store'
import { ProjectComponent } from '../projects/ProjectComponent'
import { DriveNotice } from '../sync/drives/DriveNotice'
import { UnsentResults } from '../sync/UnsentResults'
import { TesterConnectedComponent } from '../tester/TesterConnectedComponent'
import { CustomScreen } from '../ui/CustomScreen'
import { useGuidedTour } from '../ui/GuidedTour'
import { useFocusEffect } from '../ui/navigation'
import { NewBottomTabs } from './NewBottomTabs'
import styles from './NewHomeScreen.module.css'

/** Runs once in the life of the app; until it has, every start prepares the first-run data. */
function useFirstTour(): void {
  const isFirstTime = useAppSelector(state => state.firstTimeInfo.firstTime)
  const tour = useGuidedTour()
  useEffect(() => {
    if (!isFirstTime || !tour.isReady()) return
    tour.start()
    store.dispatch({ type: 'SET_FIRST_TIME', payload: false })
  }, [isFirstTime, tour])
}

export default function NewHomeScreen() {
  useFirstTour()
  useFocusEffect(
    useCallback(() => {
      const { isDeviceDisconnect } = store.getState().bleConnectInfo
      // The tester card shows it already.
      if (isDeviceDisconnect) store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
    }, []),
  )
  return (
    <CustomScreen isSafe>
      <TopHeaderComponent />
      <main className={styles.cards} data-testid="HomeScreen">
        <TesterConnectedComponent />
        <UnsentResults />
        <ProjectComponent />
        <MemberNeeds />
        <ManagementCards />
        <DriveNotice />
      </main>
      <NewBottomTabs />
    </CustomScreen>
  )
}
