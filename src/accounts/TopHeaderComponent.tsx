import { useAppSelector } from '../core/store'
import { strings } from '../i18n/strings'
import { AutomatedAutotestInProgressIndication } from '../ui/AutomatedAutotestInProgressIndication'
import { IMAGE_CONSTANT } from '../ui/images'
import { Picture } from '../ui/Picture'
import styles from './TopHeaderComponent.module.css'

/** Whose app this is: the organisation's, or that of a technician who works alone. */
export function TopHeaderComponent() {
  const organisation = useAppSelector(state => state.userInfo.user_cloud_info.organizationName)
  return (
    <header className={styles.header} data-testid="TopHeader">
      <Picture
        source={organisation ? IMAGE_CONSTANT.CloudOrganization : IMAGE_CONSTANT.NewLogo}
        size={32}
      />
      <span className={styles.name}>{organisation || strings.TopHeaderComponent.NOXEL}</span>
      <AutomatedAutotestInProgressIndication />
    </header>
  )
}
