/** A slice's reducer; its type knows the slice's actions. */
type SliceReducer<S, A> = (state: S | undefined, action: A) => S

type Change<S> = (state: S, payload: never) => S

/** The actions that set one field to their payload. */
type SetActions<S, Sets extends Record<string, keyof S>> = {
  [T in keyof Sets]: { type: T; payload: S[Sets[T]] }
}[keyof Sets]

type ChangeActions<S, Changes extends Record<string, Change<S>>> = {
  [T in keyof Changes]: Parameters<Changes[T]> extends [S, infer P]
    ? { type: T; payload: P }
    : { type: T; payload?: undefined }
}[keyof Changes]

/**
 * Builds a reducer from two tables: action types that set one field to their payload, and action
 * types with a change of their own. For any other type it returns the very same record.
 */
export function createReducer<
  S extends object,
  const Sets extends Record<string, keyof S>,
  Changes extends Record<string, Change<S>>,
>(
  initial: S,
  sets: Sets,
  changes: Changes,
): SliceReducer<S, SetActions<S, Sets> | ChangeActions<S, Changes>> {
  return (state = initial, { type, payload }) => {
    const name = String(type)
    const field = Object.hasOwn(sets, name) ? sets[name] : undefined
    if (field !== undefined) return { ...state, [field]: payload }
    const change = Object.hasOwn(changes, name) ? changes[name] : undefined
    return change ? change(state, payload as never) : state
  }
}
