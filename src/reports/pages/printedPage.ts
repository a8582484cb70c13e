// What tests read off a page of a report.
import type { ReactNode } from 'react'
import { toDocument } from '../page'

export const report = {
  projectName: 'Tower <1>',
  profileName: 'Riser',
  logo: 'data:,',
  printedAt: 1,
}

/** The page as it is handed to the PDF. */
export const write = (page: ReactNode): string => toDocument(page, '').replace(/.*<body>/, '')

export function print(page: ReactNode): HTMLElement {
  const body = document.createElement('body')
  body.innerHTML = write(page)
  return body
}

export const textsOf = (parent: ParentNode, selector: string): string[] =>
  [...parent.querySelectorAll(selector)].map(element => element.textContent ?? '')

/** The cells of each row. */
export const rowsOf = (parent: ParentNode): string[][] =>
  [...parent.querySelectorAll('tbody tr')].map(row => textsOf(row, 'th, td'))

/** What stands behind each label; a list behind one that comes more than once. */
export function pairsOf(page: HTMLElement): Record<string, string | string[]> {
  const found = new Map<string, string[]>()
  const tables = [...page.querySelectorAll('.pairs')]
  for (const row of tables.flatMap(rowsOf).filter(cells => cells.length === 4)) {
    for (const [label = '', value = ''] of [row.slice(0, 2), row.slice(2)]) {
      if (label) found.set(label, [...(found.get(label) ?? []), value.replace(/^: /, '')])
    }
  }
  return Object.fromEntries([...found].map(([label, all]) => [label, all[1] ? all : all[0]!]))
}

/** The record with each of its fields missing in turn, and each of theirs. */
export function* damaged<T extends object>(record: T): Generator<T> {
  for (const [key, value] of Object.entries(record)) {
    for (const gap of [undefined, null]) yield { ...record, [key]: gap }
    if (value && typeof value === 'object' && !Array.isArray(value)) {
      for (const part of damaged(value)) yield { ...record, [key]: part }
    }
  }
}
