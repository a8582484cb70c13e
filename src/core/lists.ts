/** Damaged records hold odd things in place of a list, and gaps in it. */
export const listOf = <T>(value: readonly T[] | null | undefined): NonNullable<T>[] =>
  Array.isArray(value) ? value.filter(entry => entry != null) : []
