/*
 * Draws the header with the way to the account, its menu and the state of the organisation's
 * cloud. While the screen has focus and there is an organisation name, `useCloudState` polls the
 * network and the sync flag, and its result goes down to `AccountButton` as props. The menu goes
 * by `CurrentUser` and by whether the drive's sign-in is lost, and opens `SignOutQuestion` from a
 * state of its own.
 */
import { useCallback, useState } from 'react'
import { CurrentUser } from '../core/current'
import { useLiveValue } from '../core/liveValue'
import { useCurrent } from '../core/readers'
import { useAppSelector } from '../core/store'
import { strings } from '../i18n/strings'
import { TriggerManager } from '../repositories/syncState'
import { isSignInLost } from '../sync/drives/driveTrouble'
import { AutomatedAutotestInProgressIndication } from '../ui/AutomatedAutotestInProgressIndication'
import { classNames } from '../ui/classNames'
import { TourZone } from '../ui/GuidedTour'
import { IMAGE_CONSTANT } from '../ui/images'
import { Menu, MenuIcon, MenuOption, MenuOptions, MenuTrigger } from '../ui/Menu'
import { useFocusEffect, useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import { AccountButton, useOrganisationName } from './OrganisationRow'
import frame from './OrganisationRow.module.css'
import { SignOutQuestion } from './SignOutQuestion'
import styles from './TopHeaderComponent.module.css'

/**
 * Counted from the end of one check to the start of the next, so a slow answer stretches the
 * rhythm.
 */
const CHECK_MS = 5000

/** How the organisation's cloud is doing, while the header is in sight. */
function useCloudState(isWatched: boolean): { isOffline: boolean; isSyncing: boolean } {
  const [isOffline, setOffline] = useState(false)
  const [isSyncing, setSyncing] = useState(TriggerManager.isActive)
  // The end of a sync is noted there.
  const lastSync = useCurrent(() => CurrentUser.lastSyncTime)
  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: another time of the last sync has it look anew
    useCallback(() => {
      // Somebody without an organisation has no cloud to watch: no timer starts, and there is
      // nothing to clean up.
      if (!isWatched) return
      let timer: ReturnType<typeof setTimeout> | undefined
      // Clearing the timer can't stop a check that still awaits its answer. Without this flag such
      // a check would set a new timer after the cleanup, and that one would run on with nobody to
      // clear it.
      let isInSight = true
      const check = async () => {
        setSyncing(TriggerManager.isActive)
        const isOnline = await new TriggerManager().fetchNetworkStatus()
        if (!isInSight) return
        setOffline(!isOnline)
        // Set after the answer rather than as an interval, so that two checks of one watch don't
        // overlap.
        timer = setTimeout(check, CHECK_MS)
      }
      void check()
      return () => {
        isInSight = false
        clearTimeout(timer)
        setSyncing(false)
      }
    }, [isWatched, lastSync]),
  )
  // Masked again because the cleanup doesn't reset `isOffline`: when the organisation goes, the
  // last answer may still say offline.
  return { isOffline: isWatched && isOffline, isSyncing: isWatched && isSyncing }
}

/**
 * Without an address the menu offers the login alone. With one it offers profile and logout, and
 * an owner whose drive sign-in is lost gets the login as well, so he can renew it without signing
 * out.
 */
function AccountMenu() {
  const { navigate } = useNavigation()
  const { Email, isSuperUser } = useCurrent(() => CurrentUser)
  const isLost = useLiveValue(isSignInLost)
  const [isLeaving, setLeaving] = useState(false)
  const texts = strings.TopHeaderComponent
  return (
    <TourZone step="LOGINTOPHEADER">
      <Menu>
        <MenuTrigger aria-label={Email || texts.LOGIN} testID="AccountMenu">
          <Picture source={IMAGE_CONSTANT.UserIcon} size={26} />
        </MenuTrigger>
        <MenuOptions>
          {Email && (
            <p className={styles.email} data-testid="AccountEmail">
              {Email}
            </p>
          )}
          {(!Email || (isSuperUser && isLost)) && (
            <MenuOption onSelect={() => navigate('LoginScreen')} testID="LoginBtn">
              <MenuIcon source={IMAGE_CONSTANT.LoginIcon} />
              {texts.LOGIN}
            </MenuOption>
          )}
          {Email && (
            <>
              <MenuOption onSelect={() => navigate('UserScreen')} testID="ManageProfileBtn">
                <MenuIcon source={IMAGE_CONSTANT.ManageProfile} />
                {texts.MANAGEPROFILE}
              </MenuOption>
              <MenuOption onSelect={() => setLeaving(true)} testID="LogoutBtn">
                <MenuIcon source={IMAGE_CONSTANT.LogoutIcon} />
                {texts.LOGOUT}
              </MenuOption>
            </>
          )}
        </MenuOptions>
      </Menu>
      {isLeaving && <SignOutQuestion onClose={() => setLeaving(false)} />}
    </TourZone>
  )
}

/** Tells for whom the phone works and how his cloud is doing, and leads to the account. */
export function TopHeaderComponent() {
  // An empty name stands for somebody who works alone, which turns the watch off.
  const state = useCloudState(useOrganisationName() !== '')
  const isDemo = useAppSelector(({ DemoModeInfo }) => DemoModeInfo.demoMode)
  return (
    <header className={styles.header} data-testid="TopHeader">
      {isDemo && <p className={styles.demo}>{strings.DemoMode.DEMOMODE}</p>}
      <div className={classNames(frame.header, styles.row)}>
        <AccountButton {...state} />
        <AutomatedAutotestInProgressIndication />
        <AccountMenu />
      </div>
    </header>
  )
}
