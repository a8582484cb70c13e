/**
 * Copies a record by way of its JSON text: dates become texts, absent fields disappear and numbers
 * that are not finite become null, just as in a stored file.
 */
export function deepCopy<T>(value: T): T {
  return value === undefined ? value : JSON.parse(JSON.stringify(value))
}
