/*
 * Checks who is kept from changing a job and who is offered as its operator. Both functions read
 * the signed-in user from shared module state, so each test calls signIn before it asks anything;
 * nothing resets that state afterwards. The project's Users map gives the role per e-mail, apart
 * from the role of the account itself.
 */
import { describe, expect, test } from 'vitest'
import { Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import type { UserInfo } from '../../core/records'
import { findObstacle, listOperators } from './jobRights'

const Email = 'ann@example.com'
/**
 * The defaults make Ann a cloud user with a shared folder; the overrides come last, so a test
 * names only what differs.
 */
const signIn = (user: Partial<UserInfo> = {}) =>
  setCurrentUser({ isLocal: false, Email, sharedfodlerurl: 'folder', ...user })

const { LEADER, MANAGER, OPERATOR, VIEWER } = Role
const open = { IsLocal: false, IsLock: false, createdBy: 'bob@example.com' }
/**
 * The capital A is deliberate test data: the maker is recognised although the signed-in e-mail is
 * in lower case.
 */
const own = { ...open, createdBy: 'Ann@example.com' }
/**
 * Built on Ann's own job, so the lock is shown to outrank having made it.
 */
const locked = { ...own, IsLock: true }

describe('a job can be changed', () => {
  // Each row holds a title, the job, Ann's role in the project, whether the project is locked, and
  // the expected obstacle.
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
    // The account is no manager here, so the outcome hangs on the job and the project alone.
    signIn({ role: VIEWER })
    const Users: Record<string, Role> = role ? { [Email]: role } : {}
    const project = { IsLock, Users }
    expect(findObstacle(job, project)).toBe(expected)
    // The same job and project again: a manager meets no obstacle in any row, locked or not.
    signIn({ role: MANAGER })
    expect(findObstacle(job, project)).toBeUndefined()
  })

  test('by nobody of whom the project is not known yet, and by no manager who has logged out', () => {
    // Even the maker is refused without a project, because having made a job counts only together
    // with a listed role.
    signIn({ role: VIEWER })
    expect(findObstacle(own)).toBe('noRight')
    // A manager's role does not help while the user is local, and being logged out is reported
    // before any missing right.
    signIn({ role: MANAGER, isLocal: true })
    expect(findObstacle(own)).toBe('loggedOut')
  })
})

describe('the operators to choose from', () => {
  const Users = {
    'cem@example.com': OPERATOR,
    'dora@example.com': VIEWER,
    'eve@example.com': LEADER,
  }
  // The role here contradicts the one in Users. Cem is still offered, so the project's role
  // decides and this list only supplies names.
  const users = [{ name: 'Cem', email: 'cem@example.com', role: VIEWER }]
  const emails = (operator?: { userName: string; email: string }) =>
    listOperators({ OperatorDetails: operator }, { Users }, users).map(({ email }) => email)

  test('are the members who test, the user and the present one', () => {
    signIn()
    const zoe = { userName: 'Zoe', email: 'zoe@example.com' }
    expect(listOperators({ OperatorDetails: zoe }, { Users }, users)).toEqual([
      { userName: 'Cem', email: 'cem@example.com' },
      { userName: 'eve@example.com', email: 'eve@example.com' },
      { userName: Email, email: Email },
      zoe,
    ])
    // An operator without an e-mail adds nothing to the list.
    expect(emails({ userName: 'Somebody', email: '' })).toEqual(emails())
  })

  test('are no members for a user without the shared folder', () => {
    signIn({ sharedfodlerurl: '' })
    expect(emails()).toEqual([Email])
  })
})
