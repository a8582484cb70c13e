// Tables and lists that users have written with programs of their own.
import Papa from 'papaparse'

/** Spreadsheets still save tables in the old character set of the computer. */
export function decodeText(bytes: ArrayBuffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('windows-1252').decode(bytes)
  }
}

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
