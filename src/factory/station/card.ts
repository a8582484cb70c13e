/** The figures behind a verdict, as the operator reads them. */
export interface Card {
  title: string
  subtitle?: string
  /** What failed the device besides its values. */
  fault?: string
  /** Above the columns; the first one stands over the names of the rows. */
  head?: readonly string[]
  /** Each begins with its name. */
  rows: readonly (readonly Cell[])[]
}

export interface ValueCell {
  text: string | number
  /** Outside of what the maker allows. */
  isOut?: boolean
}

/** A value, or a verdict of its own. */
export type Cell = ValueCell | { isPassed: boolean }

/** Cells of which none, or each, is outside. */
export const toCells = (texts: readonly (string | number)[], isOut = false): ValueCell[] =>
  texts.map(text => ({ text, isOut }))
