import type { ReactNode } from 'react'
import { isCloudUser } from '../core/cloudUser'
import { CurrentUser } from '../core/current'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { classNames } from '../ui/classNames'
import { IMAGE_CONSTANT } from '../ui/images'
import { useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import styles from './OrganisationRow.module.css'

/** Empty for somebody who works alone. */
export const useOrganisationName = (): string =>
  useCurrent(() => (isCloudUser() && CurrentUser.organizationName?.trim()) || '')

interface OrganisationRowProps {
  isOffline?: boolean
  isSyncing?: boolean
}

/** Whose app this is: the organisation's, or that of a technician who works alone. */
export function OrganisationRow({ isOffline, isSyncing }: OrganisationRowProps) {
  const name = useOrganisationName()
  const { CloudOrganization, CloudWithOutInternet, NewLogo } = IMAGE_CONSTANT
  const icon = isOffline ? CloudWithOutInternet : CloudOrganization
  return (
    <span className={classNames(styles.row, name && isOffline && styles.offline)}>
      <Picture
        source={name ? icon : NewLogo}
        size={32}
        className={classNames(name && isSyncing && styles.syncing)}
      />
      <span className={styles.name} data-testid="OrganisationName">
        {name || strings.TopHeaderComponent.NOXEL}
      </span>
    </span>
  )
}

/** The same at the top of a screen; `children` stand at its right. */
export const OrganisationHeader = ({ children }: { children?: ReactNode }) => (
  <header className={styles.header} data-testid="TopHeader">
    <OrganisationRow />
    {children}
  </header>
)

/** The same as the way to the account of the signed-in user. */
export function AccountButton(state: OrganisationRowProps) {
  const { navigate } = useNavigation()
  const isSignedIn = useCurrent(() => Boolean(CurrentUser.Email))
  return (
    <button
      type="button"
      className={styles.account}
      disabled={!isSignedIn}
      onClick={() => navigate('UserScreen')}
      data-testid="AccountBtn"
    >
      <OrganisationRow {...state} />
    </button>
  )
}

export const AccountHeader = () => (
  <header className={styles.header} data-testid="TopHeader">
    <AccountButton />
  </header>
)
