import { isManager } from '../core/cloudUser'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { IMAGE_CONSTANT } from '../ui/images'
import { LinkCard } from '../ui/LinkCard'
import { useNavigation } from '../ui/navigation'

/** Leads owner and managers to the rights in projects. */
export function ManagePermissions() {
  const { navigate } = useNavigation()
  return (
    <LinkCard
      icon={IMAGE_CONSTANT.ManagePermissionIcon}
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
    <LinkCard
      icon={IMAGE_CONSTANT.ManagePermissionIcon}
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
