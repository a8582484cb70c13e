/*
 * Finds the label for the user's role. The role in the organisation comes from `CurrentUser`, that
 * in the project from its settings file, which is read again whenever the project's name changes.
 */
import { useEffect, useState } from 'react'
import { ActionFileType, LogCategory, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { logError } from '../../core/log'
import { useCurrent } from '../../core/readers'
import { getListedRole } from '../../core/roles'
import { strings } from '../../i18n/strings'
import { StorageManager } from '../../storage/storageManager'

/** What the user is in the organisation, or in the project that he works on. */
export function useRoleLabel(): string {
  const role = useCurrent(() => CurrentUser.role)
  const ProjectName = useCurrent(() => CurrentProfile.Project.Name)
  const [roleInProject, setRoleInProject] = useState<Role>()
  useEffect(() => {
    // A reading that ends after the project has changed is dropped, or the former project's role
    // could overwrite the new one.
    let isShown = true
    const read = new StorageManager().readIfSound(ActionFileType.PROJECTSETTING, { ProjectName })
    read.then(
      settings => isShown && setRoleInProject(getListedRole(settings?.Users)),
      error => logError('The role in the project is not known', LogCategory.DATABASE, error),
    )
    return () => {
      isShown = false
    }
  }, [ProjectName])

  // The organisation's role goes first: a manager listed as viewer in the project is still shown
  // as manager. With neither role known, both project labels are joined by a slash.
  const { SUPERUSER, MANAGER, OPERATOR, VIEWER } = strings.UserRoles
  if (role === Role.SUPER_USER) return SUPERUSER
  if (role === Role.MANAGER) return MANAGER
  if (roleInProject === Role.OPERATOR) return OPERATOR
  return roleInProject === Role.VIEWER ? VIEWER : `${OPERATOR}/${VIEWER}`
}
