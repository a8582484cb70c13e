/** What a camera takes for each other. */
const lookAlikes: Record<string, string> = {
  O: '0',
  Q: '0',
  D: '0',
  I: '1',
  L: '1',
  Z: '2',
  S: '5',
  G: '6',
  B: '8',
}

const shapeOf = (text: string): string =>
  text
    .toUpperCase()
    .replace(/[^\p{L}\d]/gu, '')
    .replace(/./g, letter => lookAlikes[letter] ?? letter)

/**
 * Lines that a camera has read, with those first that are labels of the job. One that looks like a
 * single label of the job is that label.
 */
export function matchLabels(lines: readonly string[], labels: readonly string[]): string[] {
  const known = new Set(labels)
  const shapes = labels.map(shapeOf)
  const texts = lines.map(line => {
    const shape = shapeOf(line)
    const place = shapes.indexOf(shape)
    const isOnlyOne = place >= 0 && place === shapes.lastIndexOf(shape)
    return !known.has(line) && isOnlyOne ? labels[place]! : line
  })
  const isStranger = (text: string) => Number(!known.has(text))
  return [...new Set(texts)].sort((a, b) => isStranger(a) - isStranger(b))
}
