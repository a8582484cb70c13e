import { CurrentProfile } from '../core/currentProfile'
import { type AsideReason, type DueChange, isResultUpload } from '../repositories/queueLog'
import { tellOfProject } from './drives/driveTrouble'

/**
 * A result does not go up: its user is told, or he would test all day for nobody. `staysHere`: its project
 * is this phone's alone.
 */
export function tellUser(change: DueChange, reason: AsideReason | 'staysHere'): void {
  if (!isResultUpload(change)) return
  const [, project = ''] = change.Path.split('/')
  if (reason === 'notAllowed') tellOfProject('noRight', project)
  // What lies in other projects is not new to him.
  if (project !== CurrentProfile.Project.Name) return
  if (reason === 'otherOrganisation') tellOfProject('elsewhere', project)
  if (reason === 'staysHere') tellOfProject('staysHere', project)
}
