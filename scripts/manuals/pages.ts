// From the text of a manual to its pages.
import { Marked } from 'marked'
import english from '../../src/i18n/english.json'
import { createStrings } from '../../src/i18n/localize'
import { bindPages } from '../../src/reports/page'

/** A page in pixels: A5, so that it can be read on a phone. */
export const PAGE = { width: 560, height: 793 }

const styles = `
* { box-sizing: border-box }
body { margin: 0; width: ${PAGE.width}px; font: 16px/1.4 "Open Sans", sans-serif; color: #1d2b36; background: #fff }
.page { display: flow-root; position: relative; min-height: ${PAGE.height}px; padding: 24px 30px 48px; break-after: page }
h1 { margin: -24px -30px 18px; padding: 20px 30px; font-size: 27px; line-height: 1.2; color: #fff; background: #174d6c }
h2 { margin: 0 0 12px; font-size: 23px; line-height: 1.25; color: #174d6c }
h3 { margin: 0 0 6px; font-size: 17px; color: #174d6c }
p { margin: 0 0 12px }
strong { color: #174d6c }
ol, ul { margin: 0 0 10px; padding: 0; list-style: none }
li { position: relative; margin-bottom: 12px; padding-left: 34px }
li > p:last-child { margin: 0 }
/* A step with a picture begins beneath the picture before. */
ol > li:has(img) { clear: right }
ul > li { margin-bottom: 6px; padding-left: 16px }
.mark { position: absolute; left: 0; top: 0 }
ol > li > .mark {
  width: 24px; height: 24px; border-radius: 50%; background: #174d6c; color: #fff;
  font-weight: bold; font-size: 14px; line-height: 24px; text-align: center
}
img { float: right; clear: right; width: 184px; margin: 2px 0 12px 16px; border: 1px solid #b7c3ca }
table { clear: right; width: 100%; border-collapse: collapse; margin: 0 0 12px }
th, td { padding: 5px 8px; border: 1px solid #dde3ea; text-align: left; vertical-align: top }
th { background: #e8f1fa }
td:first-child { font-weight: bold; white-space: nowrap }
/* What to do when a step fails. */
blockquote { display: flow-root; margin: 0 0 12px; padding: 10px 14px 4px; background: #fff4dd; border-left: 5px solid #d98a00 }
.foot { position: absolute; left: 30px; right: 30px; bottom: 16px; display: flex; justify-content: space-between; font-size: 13px; color: #5b6b78 }
`

const partner = { address: '', website: '' }

/** All texts that the app shows. */
function textsOf(isPartner: boolean): Set<string> {
  const { strings } = createStrings(english, isPartner ? partner : undefined)
  return new Set(Object.values(strings).flatMap(section => Object.values(section)))
}

interface ManualText {
  /** Markdown; each heading of the second level begins a page. */
  text: string
  isPartner: boolean
  /** The address of a picture, by its name. */
  picture: (name: string) => string
}

/** One string for each page. What is bold has to be a text of the app, so that no button is misnamed. */
export function printManual({ text, isPartner, picture }: ManualText): string[] {
  const known = textsOf(isPartner)
  const marked = new Marked({
    renderer: {
      strong({ text: shown, tokens }) {
        if (!known.has(shown)) throw new Error(`The app says "${shown}" nowhere`)
        return `<strong>${this.parser.parseInline(tokens)}</strong>`
      },
      image: ({ href }) => `<img src="${picture(href)}" alt="">`,
      list({ ordered, items }) {
        const rows = items.map((item, index) => {
          const mark = ordered ? index + 1 : '•'
          return `<li><span class="mark">${mark}</span>${this.parser.parse(item.tokens)}</li>`
        })
        const tag = ordered ? 'ol' : 'ul'
        return `<${tag}>${rows.join('')}</${tag}>`
      },
    },
  })
  const [, title] = /^# (.+)$/m.exec(text)!
  // The title stands on the first page.
  const pages = text.split(/^(?=## )/m)
  const first = pages.splice(0, 2).join('')
  return [first, ...pages].map(
    (page, index) =>
      `<section class="page">${marked.parse(page)}` +
      `<div class="foot"><span>${title}</span><span>${index + 1}</span></div></section>`,
  )
}

export const bindManual = (pages: readonly string[]): string => bindPages(pages, styles)
