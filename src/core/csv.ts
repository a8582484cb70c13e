import Papa from 'papaparse'

/**
 * Text that a spreadsheet would carry out. A sign begins many a label: it needs a reference after it, or
 * somewhere a function, another sheet or another program.
 */
const formula =
  /^(?:[=@\t\r]|[+-]+\$?[a-z]{1,3}\$?\d+(?!\w)|[+-].*(?:[a-z][\w.]*\(|!\$?[a-z]|\|))/is

/** For texts that nobody has to read back: whatever begins like a formula is taken for one. */
const anySign = /^[=+\-@\t\r]/

interface CsvOptions {
  /** For tables that only people read: no cell begins like a formula. */
  isStrict?: boolean
  /** Only what needs them has quotes. */
  isBare?: boolean
}

/** Lines of a table, without an end of the last one. */
export const toCsv = (rows: unknown[][], { isStrict, isBare }: CsvOptions = {}): string =>
  Papa.unparse(rows, {
    quotes: !isBare,
    newline: '\n',
    escapeFormulae: isStrict ? anySign : formula,
  })
