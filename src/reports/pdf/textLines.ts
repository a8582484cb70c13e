/**
 * Finds the lines of a text node by measuring ranges of it, as the browser does not tell where it
 * broke them. A text with a single box is taken whole; otherwise words are measured one by one and
 * joined to a line as long as they follow on at the same height.
 */
export interface TextLine {
  text: string
  left: number
  right: number
  top: number
  bottom: number
}

const SPACES = /\s+/g

/** A range's boxes that are not empty. */
const boxesOf = (range: Range): DOMRect[] =>
  [...range.getClientRects()].filter(({ width }) => width > 0)

/** The lines into which the browser has broken a text, with single blanks between words. */
export function linesOf(node: Text): TextLine[] {
  const text = node.data
  if (text.trim() === '') return []
  const range = node.ownerDocument.createRange()
  const boxes = (start: number, end: number): DOMRect[] => {
    range.setStart(node, start)
    range.setEnd(node, end)
    return boxesOf(range)
  }
  const [whole, second] = boxes(0, text.length)
  if (!whole) return []
  if (!second) {
    const { left, right, top, bottom } = whole
    // A blank at an end counts only where something stands beyond it.
    const start = text.search(/\S/)
    const end = text.trimEnd().length
    const [inner] = start > 0 || end < text.length ? boxes(start, end) : []
    const before = inner && inner.left > left + 0.5 ? ' ' : ''
    const after = inner && inner.right < right - 0.5 ? ' ' : ''
    const shown = before + text.trim().replace(SPACES, ' ') + after
    return [{ text: shown, left, right, top, bottom }]
  }
  const lines: TextLine[] = []
  const add = (part: string, box: DOMRect, isWordStart: boolean): void => {
    const line = lines.at(-1)
    // Tops may differ by less than 2 pixels, and a box may reach 1 pixel back into the line. A box
    // further left starts a new line.
    if (line && Math.abs(line.top - box.top) < 2 && box.left >= line.right - 1) {
      line.text += (isWordStart ? ' ' : '') + part
      line.right = box.right
    } else {
      const { left, right, top, bottom } = box
      lines.push({ text: part, left, right, top, bottom })
    }
  }
  for (const { 0: word, index } of text.matchAll(/\S+/g)) {
    const [box, next] = boxes(index, index + word.length)
    if (!box) continue
    if (!next) {
      add(word, box, true)
      continue
    }
    let at = index
    // A word with several boxes is broken inside. Going by code points keeps a surrogate pair
    // together, and `at` then moves on by 2.
    for (const character of word) {
      const [place] = boxes(at, at + character.length)
      if (place) add(character, place, at === index)
      at += character.length
    }
  }
  return lines
}
