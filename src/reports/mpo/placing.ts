import type { ReactNode } from 'react'

/** What stays together on a page. */
export interface Block {
  /** Of all but the rows of its charts, in pixels. */
  height: number
  /** From top to bottom. */
  rows: number
  draw: (rowHeight: number) => ReactNode
}

export interface PlacedBlocks {
  blocks: Block[]
  /** Of all charts of the page, in pixels. */
  rowHeight: number
}

/** Labels of lower rows could not be read: their chart goes to the next page. */
const LOWEST_ROW = 8
const HIGHEST_ROW = 18

const sum = (blocks: readonly Block[], part: 'height' | 'rows'): number =>
  blocks.reduce((total, block) => total + block[part], 0)

/** Spreads blocks over pages. The rows of their charts fill what the rest of the page leaves. */
export function placeBlocks(blocks: readonly Block[], room: number): PlacedBlocks[] {
  const pages: Block[][] = []
  for (const block of blocks) {
    const page = pages.at(-1)
    const together = [...(page ?? []), block]
    const fits = sum(together, 'height') + sum(together, 'rows') * LOWEST_ROW <= room
    if (page && fits) page.push(block)
    else pages.push([block])
  }
  return pages.map(page => ({
    blocks: page,
    rowHeight: Math.min(HIGHEST_ROW, (room - sum(page, 'height')) / Math.max(1, sum(page, 'rows'))),
  }))
}
