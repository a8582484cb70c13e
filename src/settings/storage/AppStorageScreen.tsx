import { strings } from '../../i18n/strings'
import { HomeBottomTabInner } from '../../ui/BottomBar'
import { CustomScreen } from '../../ui/CustomScreen'
import { HeaderComponent } from '../../ui/HeaderComponent'
import styles from './AppStorageScreen.module.css'
import { BackupSection } from './BackupSection'
import { RestoreSection } from './RestoreSection'

declare module '../../ui/navigation' {
  interface Routes {
    AppStorage: undefined
  }
}

/** Saves all that the app keeps in one file, and brings it back from there. */
export default function AppStorageScreen() {
  const { STORAGEHEDER, STORAGEHEDERDISCRIPTON } = strings.StorageComponent
  return (
    <CustomScreen isSafe>
      <HeaderComponent title={STORAGEHEDER} />
      <main className={styles.cards} data-testid="AppStorage">
        <p className={styles.description}>{STORAGEHEDERDISCRIPTON}</p>
        <BackupSection />
        <RestoreSection />
      </main>
      <HomeBottomTabInner />
    </CustomScreen>
  )
}
