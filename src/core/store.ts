/*
 * Creates the one Redux store, ties its persistence to it and offers hooks that already know the
 * app's state and actions, so components get both checked without naming the types at each use.
 */
import { useDispatch, useSelector } from 'react-redux'
import { legacy_createStore } from 'redux'
import { createPersistor } from './state/persistence'
import { type AppAction, type RootState, rootReducer } from './state/rootReducer'

export type { AppAction, RootState } from './state/rootReducer'
export { rootReducer } from './state/rootReducer'

/** The app's global state. */
export const store = legacy_createStore<RootState, AppAction>(rootReducer)

/** Restores and saves the store; show nothing before `persistor.restored`. */
export const persistor = createPersistor(store)

export const useAppSelector = useSelector.withTypes<RootState>()
export const useAppDispatch = useDispatch.withTypes<typeof store.dispatch>()
