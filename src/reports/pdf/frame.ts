import { SANS_SERIF } from './fonts'

/** Nothing but what the page itself brings: no scripts, no network. */
const POLICY = "default-src 'none'; img-src data:; style-src 'unsafe-inline'"

// As in the PDF: letters side by side, each as wide as its font says. A phone that enlarges texts
// for its user must not do so on paper.
const BASE_STYLES = `
html { font-family: ${SANS_SERIF}; -webkit-text-size-adjust: none; text-size-adjust: none }
html:lang(ja) { word-break: auto-phrase }
* { font-kerning: none !important; font-variant-ligatures: none !important; text-rendering: geometricPrecision !important }`

const GENERIC = /(?<![-\w])sans-serif(?![-\w])/g

/** Where the browser lays out the documents of a report, out of the user's sight. */
export class PageFrame {
  private constructor(private readonly element: HTMLIFrameElement) {}

  static async open(width: number, height: number): Promise<PageFrame> {
    const element = document.createElement('iframe')
    element.setAttribute('sandbox', 'allow-same-origin')
    element.setAttribute('aria-hidden', 'true')
    element.tabIndex = -1
    Object.assign(element.style, {
      position: 'fixed',
      left: '-10000px',
      top: '0',
      width: `${width}px`,
      height: `${height}px`,
      border: '0',
      pointerEvents: 'none',
    })
    element.srcdoc = `<!DOCTYPE html><html lang="${document.documentElement.lang}"><meta http-equiv="Content-Security-Policy" content="${POLICY}"><style>${BASE_STYLES}</style>`
    const loaded = new Promise(resolve => element.addEventListener('load', resolve, { once: true }))
    document.body.append(element)
    await loaded
    return new PageFrame(element)
  }

  get document(): Document {
    return this.element.contentDocument!
  }

  /** Lays a document out in place of the one before. */
  async show(html: string): Promise<HTMLElement> {
    const next = new DOMParser().parseFromString(html, 'text/html')
    // It has been read with no policy in force, so nothing of it may load before it is in the frame.
    const styles = [...next.querySelectorAll('style')]
    for (const style of styles) style.textContent = nameFonts(style.textContent)
    for (const element of next.querySelectorAll<HTMLElement>(
      '[style*=sans-serif], [font-family]',
    )) {
      for (const name of ['style', 'font-family']) {
        const value = element.getAttribute(name)
        if (value) element.setAttribute(name, nameFonts(value))
      }
    }
    const { document } = this
    for (const style of document.querySelectorAll('style[data-page]')) style.remove()
    for (const style of styles) {
      if (!next.head.contains(style)) continue
      style.dataset.page = ''
      document.head.append(style)
    }
    document.body.replaceWith(document.adoptNode(next.body))
    await Promise.all([...document.images].map(image => image.decode().catch(ignore)))
    return document.body
  }

  close(): void {
    this.element.remove()
  }
}

const nameFonts = (styles: string): string => styles.replace(GENERIC, SANS_SERIF)

/** A picture that cannot be read leaves its place empty, as in any browser. */
const ignore = (): void => {}
