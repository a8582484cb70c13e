// Tables and lists, to and from spreadsheets and other programs of the user.
import Papa from 'papaparse'

/**
 * Text that a spreadsheet would carry out. A sign begins many a label: it needs a reference after it, or
 * somewhere a function, another sheet or another program. Spreadsheets take a function with a blank
 * before its bracket, too, but only where a value may begin: "-1.OG (North)" is a floor.
 */
const formula =
  /^(?:[=@\t\r]|[+-]+\$?[a-z]{1,3}\$?\d+(?!\w)|[+-].*(?:\p{L}[\w.]*\(|(?<=[-+*/^&=<>(,;]\s*)\p{L}[\p{L}\w.]*\s+\(|!\$?[a-z]|\|))/isu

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

/** The cells of each line, without the quotes that hold them together. */
export function splitTable(text: string, delimiter: string): string[][] {
  const parse = (areQuotesText: boolean) =>
    Papa.parse<string[]>(text.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n'), {
      delimiter,
      newline: '\n',
      fastMode: areQuotesText || undefined,
    })
  const table = parse(false)
  // After a quote that nothing closes, the rest of the file would be one cell.
  return (table.errors.length > 0 ? parse(true) : table).data
}
