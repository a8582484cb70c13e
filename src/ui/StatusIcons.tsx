import { isCloudUser } from '../core/cloudUser'
import { useCurrent } from '../core/readers'
import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'

interface StatusIconsProps {
  /** Stored on the phone only or in the cloud; no icon when not given. */
  isLocal?: boolean
  /** Shown to users of an organisation. */
  isLocked?: boolean
  /** Begins the test identifiers, for example "project" for "projectLockIcon". */
  owner?: string
}

/** Where a project or job is kept, and whether it is locked. */
export function StatusIcons({ isLocal, isLocked, owner }: StatusIconsProps) {
  const isShared = useCurrent(isCloudUser)
  const id = (local: string) => owner && local
  const Owner = owner && owner.charAt(0).toUpperCase() + owner.slice(1)
  return (
    <>
      {isLocal !== undefined && (
        <Picture
          source={isLocal ? IMAGE_CONSTANT.SmartPhone : IMAGE_CONSTANT.CloudSync}
          size={18}
          testID={id(`${isLocal ? 'local' : 'cloud'}${Owner}Icon`)}
        />
      )}
      {isLocked !== undefined && isShared && (
        <Picture
          source={isLocked ? IMAGE_CONSTANT.Lock : IMAGE_CONSTANT.UnlockIcon}
          size={18}
          tint="#000"
          testID={id(`${owner}${isLocked ? 'Lock' : 'Unlock'}Icon`)}
        />
      )}
    </>
  )
}
