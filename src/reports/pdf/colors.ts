import { short } from './numbers'

export interface Color {
  /** Red, green and blue as a PDF has them. */
  rgb: string
  /** 0 is invisible. */
  alpha: number
}

const known = new Map<string, Color | undefined>()

/** Reads what `getComputedStyle` says; nothing for no colour at all. */
export function readColor(css: string): Color | undefined {
  if (!known.has(css)) {
    const [, parts] = /^rgba?\((.+)\)$/.exec(css) ?? []
    const numbers = parts?.split(/[\s,/]+/).map(Number)
    const alpha = numbers?.[3] ?? 1
    const isVisible = numbers !== undefined && alpha > 0
    const rgb = numbers?.slice(0, 3).map(part => short(part / 255, 3))
    known.set(css, isVisible ? { rgb: rgb!.join(' '), alpha } : undefined)
  }
  return known.get(css)
}
