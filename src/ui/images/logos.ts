import { drawing, type ImageSource } from './drawing'

const symbol = (from: string, to: string, content: string): string =>
  `<defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs><rect width="64" height="64" rx="16" fill="url(#g)"/><g fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" stroke-linejoin="round">${content}</g>`

/** Light that runs through a fiber in the form of the app's initial. */
const mainSymbol = symbol(
  '#29ABDB',
  '#174D6C',
  '<path d="M14 46V22l18 18 18-18v16"/><circle cx="50" cy="46" r="3" fill="#44dc7c" stroke="#44dc7c"/>',
)

export const mainLogo: ImageSource = drawing(64, 64, mainSymbol)

export const partnerLogo: ImageSource = drawing(
  64,
  64,
  symbol(
    '#F28A3C',
    '#B23506',
    '<path d="M44.7 21.500A17 17 0 1 0 49 32"/><circle cx="49" cy="32" r="2.5" fill="#fff"/>',
  ),
)

export const makerLogo: ImageSource = drawing(
  260,
  64,
  `${mainSymbol}<text x="78" y="33" font-family="Poppins, Roboto, sans-serif" font-weight="700" font-size="28" textLength="112" lengthAdjust="spacingAndGlyphs" fill="#174D6C">Qorvell</text><text x="79" y="54" font-family="Poppins, Roboto, sans-serif" font-weight="500" font-size="16" textLength="112" lengthAdjust="spacing" fill="#5B6B7B">NETWORKS</text>`,
)
