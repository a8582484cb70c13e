import { isManager } from '../core/cloudUser'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import styles from './ManagementCards.module.css'

interface ManagementCardProps {
  label: string
  onPress: () => void
  testID: string
}

const ManagementCard = ({ label, onPress, testID }: ManagementCardProps) => (
  <button type="button" className={styles.card} onClick={onPress} data-testid={testID}>
    <Picture source={IMAGE_CONSTANT.ManagePermissionIcon} size={22} />
    <span className={styles.label}>{label}</span>
    <Picture source={IMAGE_CONSTANT.NewRightArrow} size={18} />
  </button>
)

/** Leads owner and managers to the rights in projects. */
export function ManagePermissions() {
  const { navigate } = useNavigation()
  return (
    <ManagementCard
      label={strings.ManagePermission.MANAGEPERMISSION}
      onPress={() => navigate('UserAndProjectManagementScreen')}
      testID="projectAccessManageBtn"
    />
  )
}

/** Leads them to those who work for the organisation. */
export function ManageCloudUsers() {
  const { navigate } = useNavigation()
  return (
    <ManagementCard
      label={strings.ManagePermission.MANAGECLOUDUSERS}
      onPress={() => navigate('ManageCloudUsersScreen')}
      testID="ManageCloudUsersBtn"
    />
  )
}

/** Nobody else has them. */
export const ManagementCards = () =>
  useCurrent(isManager) && (
    <>
      <ManagePermissions />
      <ManageCloudUsers />
    </>
  )
