import Papa from 'papaparse'

/**
 * Text that a spreadsheet would carry out. A sign begins many a label: it needs a reference after it, or
 * somewhere a function, another sheet or another program.
 */
const formula =
  /^(?:[=@\t\r]|[+-]+\$?[a-z]{1,3}\$?\d+(?!\w)|[+-].*(?:[a-z][\w.]*\(|!\$?[a-z]|\|))/is

/** Of texts that nobody has to read back: whatever begins like a formula is none. */
const anySign = /^[=+\-@\t\r]/

/** Lines of a table in which each value stands in quotes, without an end of the last line. */
export const toCsv = (rows: unknown[][], { isStrict = false } = {}): string =>
  Papa.unparse(rows, {
    quotes: true,
    newline: '\n',
    escapeFormulae: isStrict ? anySign : formula,
  })
