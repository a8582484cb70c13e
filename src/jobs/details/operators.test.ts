/*
 * Checks the list of operators a job can be given: the project's members except viewers, then the
 * user, then the job's present operator. The signed-in user is shared module state, so each test
 * signs in first.
 */
import { describe, expect, test } from 'vitest'
import { Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import type { UserInfo } from '../../core/records'
import { listOperators } from './operators'

const Email = 'ann@example.com'
const signIn = (user: Partial<UserInfo> = {}) =>
  setCurrentUser({ isLocal: false, Email, sharedfodlerurl: 'folder', ...user })

const { LEADER, OPERATOR, VIEWER } = Role

describe('the operators to choose from', () => {
  const Users = {
    'cem@example.com': OPERATOR,
    'dora@example.com': VIEWER,
    'eve@example.com': LEADER,
  }
  // Cem is a viewer here but an operator in Users; he is expected in the list, so the project's
  // role counts.
  const users = [{ name: 'Cem', email: 'cem@example.com', role: VIEWER }]
  const emails = (operator?: { userName: string; email: string }) =>
    listOperators({ OperatorDetails: operator }, { Users }, users).map(({ email }) => email)

  test('are the members who test, the user and the present one', () => {
    signIn()
    const zoe = { userName: 'Zoe', email: 'zoe@example.com' }
    // The order is checked too. Eve has no entry among the users, so her e-mail stands in for her
    // name.
    expect(listOperators({ OperatorDetails: zoe }, { Users }, users)).toEqual([
      { userName: 'Cem', email: 'cem@example.com' },
      { userName: 'eve@example.com', email: 'eve@example.com' },
      { userName: Email, email: Email },
      zoe,
    ])
    // A typed operator without an e-mail leaves the list unchanged.
    expect(emails({ userName: 'Somebody', email: '' })).toEqual(emails())
  })

  test('are no members for a user without the shared folder', () => {
    signIn({ sharedfodlerurl: '' })
    // Users still names three members, yet only Ann herself is offered.
    expect(emails()).toEqual([Email])
  })
})
