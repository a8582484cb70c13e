import type { IconNode } from 'lucide'

const ink = '#174D6C'
const grey = '#C7C7C7'

/** What `src` of a picture takes. */
export type ImageSource = string

export const drawing = (width: number, height: number, content: string): ImageSource =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">${content}</svg>`,
  )}`

const attributes = (values: Record<string, unknown>): string =>
  Object.entries(values)
    .map(([name, value]) => `${name}="${value}"`)
    .join(' ')

/** An icon of the app's one line style. */
export const line = (icon: IconNode, color: string = ink): ImageSource =>
  drawing(
    24,
    24,
    `<g fill="none" stroke="${color}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${icon
      .map(([tag, values]) => `<${tag} ${attributes(values)}/>`)
      .join('')}</g>`,
  )

export const greyed = (icon: IconNode): ImageSource => line(icon, grey)

/** White lines on a filled disc: seen at a glance, and told apart by their shape. */
export const badge = (icon: IconNode, color: string): ImageSource =>
  drawing(
    24,
    24,
    `<circle cx="12" cy="12" r="11" fill="${color}"/><g transform="translate(5 5) scale(.583)" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" stroke-linejoin="round">${icon
      .map(([tag, values]) => `<${tag} ${attributes(values)}/>`)
      .join('')}</g>`,
  )
