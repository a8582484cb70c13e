import { beforeEach, expect, test, vi } from 'vitest'
import type { PermissionState } from '../../platform/permissions'

beforeEach(() => vi.resetModules())

test.each<[PermissionState, PermissionState, string[]]>([
  ['granted', 'granted', ['granted', 'granted']],
  ['denied', 'granted', ['granted, asked', 'granted']],
  ['denied', 'denied', ['denied, asked', 'denied, explained']],
  ['denied', 'blocked', ['denied, asked', 'blocked, explained']],
  ['blocked', 'blocked', ['blocked, explained', 'blocked, explained']],
])('a camera that is %s, and %s once the user was asked', async (before, after, told) => {
  const { useMemoryPlatform } = await import('../../platform/standIns/memory')
  const { permissions } = useMemoryPlatform()
  permissions.states.camera = before
  permissions.request = async () => {
    happened.push('asked')
    permissions.states.camera = after
    return after
  }
  let happened: string[] = []
  const { checkPermission } = await import('./checkPermission')
  const answers: string[] = []
  for (const _ of told) {
    happened = []
    const answer = await checkPermission('camera', () => happened.push('explained'))
    answers.push([answer, ...happened].join(', '))
  }
  expect(answers).toEqual(told)
})
