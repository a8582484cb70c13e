/*
 * Pins down findObstacle with a table of jobs, project roles and project locks. Each row is
 * checked twice, first with the user signed in as a viewer and then as a manager. The signed-in
 * user is state shared by the whole module, so signIn has to run before each group of
 * expectations.
 */
import { describe, expect, test } from 'vitest'
import { Role } from '../core/constants'
import { setCurrentUser } from '../core/current'
import type { UserInfo } from '../core/records'
import { findObstacle } from './jobRights'

const Email = 'ann@example.com'
const signIn = (user: Partial<UserInfo> = {}) =>
  setCurrentUser({ isLocal: false, Email, sharedfodlerurl: 'folder', ...user })

const { LEADER, MANAGER, OPERATOR, VIEWER } = Role
const open = { IsLocal: false, IsLock: false, createdBy: 'bob@example.com' }
/**
 * The capital A differs from Email, so the row "by who made it" holds only if creators are
 * compared without regard to case.
 */
const own = { ...open, createdBy: 'Ann@example.com' }
const locked = { ...own, IsLock: true }

describe('a job can be changed', () => {
  test.each([
    [
      'on the phone alone, whatever is locked',
      { ...locked, IsLocal: true },
      VIEWER,
      true,
      undefined,
    ],
    ['by an operator', open, OPERATOR, false, undefined],
    ['by who made it', own, VIEWER, false, undefined],
    ['by no leader', open, LEADER, false, 'noRight'],
    ['by no viewer', open, VIEWER, false, 'noRight'],
    ['by nobody without a role in its project', own, undefined, false, 'noRight'],
    ['not when it is locked', locked, OPERATOR, false, 'locked'],
    ['not when its project is locked', own, OPERATOR, true, 'locked'],
  ])('%s', (_, job, role, IsLock, expected) => {
    signIn({ role: VIEWER })
    const Users: Record<string, Role> = role ? { [Email]: role } : {}
    const project = { IsLock, Users }
    expect(findObstacle(job, project)).toBe(expected)
    // As a manager the user passes each row, the locked ones too, because findObstacle asks
    // isManager() before it looks at locks or roles.
    signIn({ role: MANAGER })
    expect(findObstacle(job, project)).toBeUndefined()
  })

  test('by nobody of whom the project is not known yet, and by no manager who has logged out', () => {
    signIn({ role: VIEWER })
    expect(findObstacle(own)).toBe('noRight')
    // The job is not locked, so the check for a cloud user is reached and answers before the
    // missing project role could give 'noRight'.
    signIn({ role: MANAGER, isLocal: true })
    expect(findObstacle(own)).toBe('loggedOut')
  })
})
