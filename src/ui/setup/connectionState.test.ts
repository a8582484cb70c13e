/*
 * Checks how a wiremap status and a connection type become lit fibers and a kind of set-up. Each
 * row is tried twice, first with the profile as it was at the start, then with a simplex one.
 */
import { expect, test } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { getConnectionState } from './connectionState'

const original = CurrentProfile

test.each([
  ['SM', 2, 1, { fiberDeviceType: 1, F1: false, F2: false, connectionState: 'LL' }],
  ['SM', 3, 1, { fiberDeviceType: 1, F1: true, F2: false, connectionState: 'LL' }],
  ['MM', 3, 2, { fiberDeviceType: 0, F1: true, F2: true, connectionState: 'DEUD' }],
  ['MM', 2, 2, { fiberDeviceType: 0, F1: false, F2: true, connectionState: 'DEUD' }],
  ['MM', 3, 0, { fiberDeviceType: 0, F1: false, F2: false, connectionState: 0 }],
])('%s with status %i over connection %i', (kind, status, connection, { F1, F2, ...expected }) => {
  // The profile is shared by the rows, and the one before left it on simplex.
  setCurrentProfile(original)
  expect(getConnectionState(kind, status, connection)).toEqual({
    ...expected,
    fiberCableConfig: { F1, F2 },
  })
  // Simplex lights both fibers whatever the status and connection, even for the row where nothing
  // is connected.
  setCurrentProfile({ ...original, Configuration: 'SIMPLEX' })
  expect(getConnectionState(kind, status, connection).fiberCableConfig).toEqual({
    F1: true,
    F2: true,
  })
})
