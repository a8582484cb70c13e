/*
 * Hit-tests controls, works out colours and compares boxes in the open page, and turns each broken
 * limit into a sentence. Playwright sends measure into the page as source text, so its helpers are
 * nested in it and the theme's text sizes come as an argument. One pass over the visible elements
 * sends controls to measureTarget and measureName and each text node to measureText. The sentences
 * gather in a set, which keeps equal ones once.
 */
import { themeProperties } from '../src/ui/theme'
import type { App } from './app'

/**
 * parseFloat drops the unit, and measureText reads the numbers as rem: 1.5rem becomes 1.5.
 */
const textSizes = Object.entries(themeProperties).flatMap(([name, size]) =>
  name.startsWith('--text-') ? [Number.parseFloat(size)] : [],
)

/** What a user of the open screen could not read, hit or hear, each with its element and measure. */
export const findFaults = ({ page }: App): Promise<string[]> => page.evaluate(measure, textSizes)

/** Runs in the page, so it has all that it needs inside. */
function measure(textSizes: number[]): string[] {
  const LEAST_HEIGHT = 48
  const LEAST_WIDTH = 40
  const LEAST_TEXT = 12
  const targets =
    'button, a[href], input, textarea, select, [role=button], [tabindex]:not([tabindex="-1"])'

  const faults = new Set<string>()
  const styleOf = (element: Element) => getComputedStyle(element)
  // Nothing within an inert part can be clicked or focused, so it isn't measured.
  const isSeen = (element: Element) =>
    element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]')
  const ancestorsOf = (element: Element | null): Element[] =>
    element ? [element, ...ancestorsOf(element.parentElement)] : []
  const describe = (element: Element) => {
    // The test id may come from an ancestor, which helps to find an element that has none.
    const id = element.closest('[data-testid]')?.getAttribute('data-testid')
    const text = element.textContent?.trim().slice(0, 40)
    return `${element.tagName.toLowerCase()}${text ? ` "${text}"` : ''}${id ? ` in ${id}` : ''}`
  }
  const report = (element: Element, fault: string) => faults.add(`${describe(element)} ${fault}`)
  const px = (size: number) => `${Math.round(size * 10) / 10} px`

  function measureTarget(target: Element): void {
    // elementFromPoint gives null outside the viewport, so the target has to be scrolled into it
    // first.
    target.scrollIntoView({ block: 'center' })
    const { left, top, right, bottom, width, height } = target.getBoundingClientRect()
    const [x, y] = [(left + right) / 2, (top + bottom) / 2]
    const hitAt = (atX: number, atY: number) => document.elementFromPoint(atX, atY)
    const isHit = (atX: number, atY: number) => {
      const hit = hitAt(atX, atY)
      // A label works its control.
      return target.contains(hit) || hit?.closest('label')?.control === target
    }
    if (!isHit(x, y)) {
      const cover = hitAt(x, y)
      // The other measures start from the middle, so they would mean nothing when it is covered.
      return void report(target, `lies beneath ${cover ? describe(cover) : 'the edge'}`)
    }
    // What can be hit may be larger than what is drawn, and smaller where something else lies on it.
    const reach = (stepX: number, stepY: number) => {
      // Counts steps of 1 px from the middle that still hit the target, at most 60 in one
      // direction.
      let steps = 0
      while (steps < 60 && isHit(x + stepX * (steps + 1), y + stepY * (steps + 1))) steps++
      return steps
    }
    // Both directions and the middle itself make up the size. A button from 0 to 40 px gives 20
    // up, 19 down and 1, so 40; anything below 47 is reported, which leaves 1 px for rounding.
    const high = reach(0, -1) + reach(0, 1) + 1
    const wide = reach(-1, 0) + reach(1, 0) + 1
    if (high < LEAST_HEIGHT - 1) report(target, `can be hit on ${px(high)} of height`)
    if (wide < LEAST_WIDTH - 1) report(target, `can be hit on ${px(wide)} of width`)
    const views = ancestorsOf(target)
      .filter(box => /auto|scroll/.test(styleOf(box).overflowY))
      .map(box => box.getBoundingClientRect())
    // Beyond the edge of a scrolling ancestor a point would hit something else, so only the part
    // within it is probed. The 4 px inwards let neighbours touch or overlap slightly.
    const upper = Math.max(top, ...views.map(view => view.top)) + 4
    const lower = Math.min(bottom, ...views.map(view => view.bottom)) - 4
    const corners = [left + 4, right - 4].flatMap(atX => [upper, lower].map(atY => [atX, atY]))
    for (const [atX, atY] of corners) {
      const other = hitAt(atX!, atY!)?.closest(targets)
      if (width > 8 && height > 8 && other && !target.contains(other) && !other.contains(target))
        report(target, `overlaps ${describe(other)}`)
    }
    if (ancestorsOf(target).some(element => Number(styleOf(element).opacity) < 1))
      report(target, 'lets the background through')
  }

  function measureName(target: Element): void {
    const labels = (target as HTMLInputElement).labels ?? []
    const ids = target.getAttribute('aria-labelledby')?.split(' ') ?? []
    const sources = [target, ...labels, ...ids.map(id => document.getElementById(id))]
    // One source with more than blanks is enough: the target, its labels, the elements it refers
    // to, or a named part or picture within them. A placeholder or title doesn't count.
    const named = sources.flatMap(source => [
      source?.getAttribute('aria-label'),
      source?.textContent,
      ...[...(source?.querySelectorAll('[aria-label], img[alt]') ?? [])].map(
        part => part.getAttribute('aria-label') ?? part.getAttribute('alt'),
      ),
    ])
    if (!named.some(name => name?.trim())) report(target, 'has no name')
  }

  type Color = [red: number, green: number, blue: number, alpha: number]
  const paint = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
  const colors = new Map<string, Color>()
  function parse(css: string): Color {
    const found = colors.get(css)
    if (found) return found
    // Painting one pixel and reading it back turns whatever colour notation the browser knows into
    // numbers. Without the clearing, a translucent colour would mix with the one before.
    paint.clearRect(0, 0, 1, 1)
    // A canvas ignores a colour that it can't read and would keep the last one; this way such a
    // colour counts as transparent.
    paint.fillStyle = 'transparent'
    paint.fillStyle = css
    paint.fillRect(0, 0, 1, 1)
    const [red, green, blue, alpha] = paint.getImageData(0, 0, 1, 1).data
    const color: Color = [red!, green!, blue!, alpha! / 255]
    colors.set(css, color)
    return color
  }
  const mix = (upper: Color, lower: Color, opacity = 1): Color => {
    // The lower colour counts as opaque. Black with an alpha of 0.5 over white gives 127.5 in each
    // channel.
    const share = upper[3] * opacity
    return [0, 1, 2, 3].map(i =>
      i === 3 ? 1 : upper[i]! * share + lower[i]! * (1 - share),
    ) as Color
  }
  const isFading = (element: Element) =>
    element
      .getAnimations()
      .some(change => change instanceof CSSTransition && change.transitionProperty === 'opacity')
  // Opacities multiply down the tree: 0.5 within 0.5 shows as 0.25.
  const opacityOf = (element: Element) =>
    ancestorsOf(element).reduce((product, one) => product * Number(styleOf(one).opacity), 1)

  /** All colours that may lie behind a point of the element: those of a gradient are several. */
  function behind(element: Element, x: number, y: number): Color[] {
    const layers = document.elementsFromPoint(x, y)
    // The layers come topmost first. Those before the element or its nearest listed ancestor lie
    // over it and are skipped.
    const first = layers.findIndex(layer => layer.contains(element))
    const veils: [Color, number][] = []
    let grounds: Color[] = [[255, 255, 255, 1]]
    for (const layer of first < 0 ? [] : layers.slice(first)) {
      const { backgroundColor, backgroundImage, fill } = styleOf(layer)
      const gradient = backgroundImage.match(/rgba?\([^)]*\)/g)
      const opacity = opacityOf(layer)
      const isShape = layer instanceof SVGGeometryElement
      const color = parse(isShape ? fill : backgroundColor)
      // An opaque colour hides all beneath it and ends the search. So does a gradient, with each
      // of its colours as a possible ground; if neither comes, the ground stays white.
      if (gradient || color[3] * opacity === 1) {
        grounds = gradient?.map(parse) ?? [color]
        break
      }
      // Deeper layers go to the front, so that reduce mixes from the ground upwards.
      veils.unshift([color, opacity])
    }
    return grounds.map(ground =>
      veils.reduce((lower, [color, opacity]) => mix(color, lower, opacity), ground),
    )
  }
  const luminance = (color: Color) => {
    const [red, green, blue] = color.map(value => {
      const share = value / 255
      return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4
    })
    // The relative luminance of WCAG, from 0 for black to 1 for white. The alpha is left out, so
    // colours have to be mixed before.
    return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
  }
  const contrast = (one: Color, other: Color) => {
    const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b)
    // Runs from 1 for equal colours to 1.05 / 0.05 = 21 for black and white.
    return (light! + 0.05) / (dark! + 0.05)
  }

  const segments = new Intl.Segmenter(document.documentElement.lang, { granularity: 'word' })
  function measureWords(text: Text): void {
    const range = document.createRange()
    for (const { segment, index, isWordLike } of segments.segment(text.data)) {
      // Such words may break anywhere.
      if (!isWordLike || /\p{Script=Han}/u.test(segment)) continue
      range.setStart(text, index)
      range.setEnd(text, index + segment.length)
      // A word on one line has one top, a broken one several. One soft hyphen gives two parts and
      // so allows two tops.
      const tops = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)))
      // A soft hyphen says where a word may break.
      if (tops.size > segment.split('\u00ad').length)
        report(text.parentElement!, `breaks within "${segment}"`)
    }
  }

  function measureText(text: Text): void {
    const element = text.parentElement!
    element.scrollIntoView({ block: 'center' })
    const range = document.createRange()
    range.selectNodeContents(text)
    const lines = [...range.getClientRects()].filter(({ width }) => width > 0)
    if (lines.length === 0) return
    const style = styleOf(element)
    const drawing = element instanceof SVGGraphicsElement ? element : null
    // Of a text that is drawn upright, one of the two is 0.
    const { a, b } = drawing?.getScreenCTM() ?? { a: 1, b: 0 }
    // A drawing may be scaled: a font size of 10 px at a scale of 1.5 is seen as 15 px. For other
    // text the factor is 1.
    const size = Number.parseFloat(style.fontSize) * Math.hypot(a, b)
    const rem = Number.parseFloat(styleOf(document.documentElement).fontSize)
    // A text that was made to fit has a size of its own.
    const own = (element.closest<HTMLElement>('[style*=font-size]') ?? (element as HTMLElement))
      .style
    // The pattern takes 1.2em but not 1.2rem, where an r follows the digit. A size in em or with
    // --letters is exempt, and so is a drawing.
    const isFixed = !drawing && !/\dem$/.test(own.fontSize) && !own.getPropertyValue('--letters')
    if (size < LEAST_TEXT - 0.1) report(element, `has a text of ${px(size)}`)
    else if (isFixed && !textSizes.some(one => Math.abs(one * rem - size) < 0.1))
      report(element, `has a text size of its own, ${px(size)} or ${(size / rem).toFixed(2)} rem`)

    if (!drawing && lines.length > 1) measureWords(text)
    // The contrast is taken at the middle of the first line only.
    const [line] = lines as [DOMRect]
    // Large text, from 24 px or from 18.6 px in bold, needs a contrast of 3 instead of 4.5.
    const isLarge = size >= 24 || (size >= 18.6 && Number(style.fontWeight) >= 700)
    const color = parse(drawing ? style.fill : style.color)
    const least = isLarge ? 3 : 4.5
    const opacity = opacityOf(element)
    // A message may leave while its screen is being measured.
    if (opacity === 0 || ancestorsOf(element).some(isFading)) return
    // Translucent text takes on some of its ground, so it is mixed with each ground before the two
    // are compared.
    const weakest = Math.min(
      ...behind(element, line.left + line.width / 2, line.top + line.height / 2).map(ground =>
        contrast(mix(color, ground, opacity), ground),
      ),
    )
    if (weakest < least - 0.01)
      report(element, `has a contrast of ${weakest.toFixed(2)}, not ${least}`)

    for (const { left, right, top, bottom } of drawing ? [] : lines) {
      const middle = (top + bottom) / 2
      // Goes outwards from the text's own element. Sideways 1 px is let pass; in height only the
      // middle of the line counts, so a tight line height is no fault.
      for (const box of ancestorsOf(element)) {
        const { overflowX, overflowY, backgroundColor, borderTopWidth } = styleOf(box)
        const edge = box.getBoundingClientRect()
        const isOut =
          left < edge.left - 1 ||
          right > edge.right + 1 ||
          middle < edge.top ||
          middle > edge.bottom
        const isPainted = parse(backgroundColor)[3] > 0 || borderTopWidth !== '0px'
        if (isOut && overflowX !== 'visible' && styleOf(box).display !== 'inline')
          return void report(element, 'is cut off')
        if (isOut && isPainted) return void report(element, `runs out of ${describe(box)}`)
        // What lies beyond this box can be scrolled into view, so the boxes around it don't
        // matter.
        if (/auto|scroll/.test(overflowY)) break
      }
    }
  }

  const all = [...document.body.querySelectorAll('*')].filter(isSeen)
  for (const element of all) {
    const { overflowX } = styleOf(element)
    const excess = element.scrollWidth - element.clientWidth
    if (/auto|scroll/.test(overflowX) && excess > 1)
      report(element, `scrolls ${px(excess)} sideways`)
    if (element.matches(targets)) {
      measureTarget(element)
      measureName(element)
    }
    // Only an element's own text nodes are taken, so a text isn't measured again for each
    // ancestor.
    for (const child of element.childNodes)
      if (child instanceof Text && child.data.trim()) measureText(child)
  }
  // Of several open dialogs the last in the document counts. The focus may be on the dialog itself
  // or within it.
  const dialog = all.findLast(element => element.matches('[aria-modal=true]'))
  if (dialog && !dialog.contains(document.activeElement)) report(dialog, 'has not got the focus')
  return [...faults]
}
