import Papa from 'papaparse'
import { expect } from 'vitest'
import type { App } from './app'

/** What the app has put among the user's documents. */
export async function readReport(app: App, pattern: RegExp): Promise<Uint8Array> {
  const find = () => app.ask(async ({ files }) => (await files.list('')).map(({ name }) => name))
  await expect.poll(find).toContainEqual(expect.stringMatching(pattern))
  const name = (await find()).find(name => pattern.test(name))!
  return Uint8Array.from(
    await app.ask(async ({ files }, path) => [...(await files.readBytes(path))], name),
  )
}

export const readTable = async (app: App, pattern: RegExp): Promise<string[][]> =>
  Papa.parse<string[]>(new TextDecoder().decode(await readReport(app, pattern))).data

/** In the dialog that asks how the report is to be. */
export async function chooseFormat(app: App, format: 'PDF' | 'CSV'): Promise<void> {
  await app.byTestId('drpExportOption').click()
  await app.page.getByRole('option', { name: format, exact: true }).click()
  await app.byTestId('btnExportOK').click()
}
