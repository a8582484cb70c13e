import { shallowEqual } from 'react-redux'
import { useSyncExternalStoreWithSelector } from 'use-sync-external-store/with-selector'

/**
 * What `select` finds in a value that lives outside the screens. The widget draws itself again when
 * that is another one. It may be an object made for the answer; then its fields are compared.
 */
export const useSelected = <T, S>(
  subscribe: (reader: () => void) => () => void,
  read: () => T,
  select: (value: T) => S,
): S => useSyncExternalStoreWithSelector(subscribe, read, undefined, select, shallowEqual)
