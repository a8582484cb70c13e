// What somebody who works for an organisation still needs, on his home screen.
import { useEffect, useState } from 'react'
import { isCloudMember, isCloudUser, isManager } from '../core/cloudUser'
import { LogCategory, Role } from '../core/constants'
import { CurrentUser } from '../core/current'
import { logError } from '../core/log'
import { useCurrent } from '../core/readers'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { ProjectRoleRepo } from '../repositories/projectRoles'
import { readUsers } from '../storage/usersFile'
import { IMAGE_CONSTANT } from '../ui/images'
import { LinkCard } from '../ui/LinkCard'
import { useNavigation } from '../ui/navigation'
import { Remark } from '../ui/Remark'
import { useOrganisationName } from './OrganisationRow'

/** The address of the organisation's owner, for a member who works on none of its projects. */
async function findWhomToAsk(): Promise<string | undefined> {
  if (await ProjectRoleRepo.hasAny()) return undefined
  return (await readUsers()).find(({ role }) => role === Role.SUPER_USER)?.email
}

/** Tells a new colleague why he sees no projects. */
function ProjectToAskFor() {
  const organisation = useOrganisationName()
  // Before the end of the first sync nobody can tell.
  const lastSync = useCurrent(() => !isManager() && isCloudMember() && CurrentUser.lastSyncTime)
  const [owner, setOwner] = useState<string>()
  useEffect(() => {
    let isShown = true
    const found = lastSync ? findWhomToAsk() : Promise.resolve(undefined)
    found.then(
      email => isShown && setOwner(email),
      error => logError('It is not known who has which projects', LogCategory.DATABASE, error),
    )
    return () => {
      isShown = false
    }
  }, [lastSync])
  return owner ? (
    <Remark testID="NoProjectYet">
      {formatString(strings.Home_screen.NOPROJECTYET, organisation, owner)}
    </Remark>
  ) : null
}

/** A key first: without one the organisation gets nothing that he tests. His may have ended long ago. */
export function MemberNeeds() {
  const { navigate } = useNavigation()
  const hasKey = useCurrent(() => !isCloudUser() || CurrentUser.isSuperUser || isCloudMember())
  return hasKey ? (
    <ProjectToAskFor />
  ) : (
    <LinkCard
      icon={IMAGE_CONSTANT.Warning}
      label={strings.UserScreen.LOADORGANIZATIONKEY}
      onPress={() => navigate('UserScreen')}
      testID="KeyToLoad"
    />
  )
}
