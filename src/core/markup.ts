const escapes: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** For text that goes into HTML or SVG, as content or between quotes. */
export const escapeMarkup = (text: string): string =>
  text.replace(/[&<>"']/g, character => escapes[character]!)
