import { Geolocation, type PermissionStatus } from '@capacitor/geolocation'
import { expect, test, vi } from 'vitest'
import { createCapacitorPermissions } from './permissions'

vi.mock('@capacitor/geolocation', () => ({ Geolocation: { checkPermissions: vi.fn() } }))

test.each<[string, PermissionStatus | Error, string]>([
  ['the exact place', { location: 'granted', coarseLocation: 'granted' }, 'granted'],
  ['the rough place only', { location: 'denied', coarseLocation: 'granted' }, 'granted'],
  ['no place yet', { location: 'prompt', coarseLocation: 'prompt' }, 'denied'],
  ['no place ever', { location: 'denied', coarseLocation: 'denied' }, 'blocked'],
  ['no place to anybody', new Error('Location services are not enabled.'), 'blocked'],
])('a phone that tells %s', async (_, answer, state) => {
  const { checkPermissions } = vi.mocked(Geolocation)
  if (answer instanceof Error) checkPermissions.mockRejectedValue(answer)
  else checkPermissions.mockResolvedValue(answer)
  const permissions = createCapacitorPermissions({ start: async () => {} })
  expect(await permissions.check('location')).toBe(state)
})
