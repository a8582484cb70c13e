/*
 * Checks the README pages against the files on the disk. Marked splits a page into tokens, from
 * which links and headings are taken; links are rewritten as seen from the project's root, so that
 * they can be compared with folders, files and the headings of other pages.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { marked, type Token } from 'marked'
import { expect, test } from 'vitest'

const pages = ['README.md', 'src/README.md']

function readTokens(page: string): Token[] {
  const tokens: Token[] = []
  marked.walkTokens(marked.lexer(readFileSync(page, 'utf8')), token => {
    tokens.push(token)
  })
  return tokens
}

/** Where the page's links into the project lead, seen from its root. */
const linksOf = (page: string): string[] =>
  readTokens(page).flatMap(token => {
    // Addresses with a scheme, such as https: or mailto:, lead out of the project.
    if (token.type !== 'link' || /^\w+:/.test(token.href)) return []
    const [file, heading] = token.href.split('#')
    // In src/README.md, "core/log.ts" becomes "src/core/log.ts", and a bare "#tests" becomes
    // "src/README.md#tests".
    const target = file ? join(dirname(page), file) : page
    return heading ? `${target}#${heading}` : target
  })

/** As code hosts name them in links. */
const headingsOf = (page: string): string[] =>
  readTokens(page).flatMap(token =>
    token.type === 'heading'
      ? token.text
          .toLowerCase()
          .replace(/[^\w\s-]/g, '')
          .replaceAll(' ', '-')
      : [],
  )

test('the README has a line for each folder of the code', () => {
  const folders = readdirSync('src', { withFileTypes: true }).filter(entry => entry.isDirectory())
  // Only links to folders directly in src count. The sorted lists have to be equal, so a missing
  // line fails as much as a second one for the same folder.
  const links = linksOf('README.md').filter(link => /^src\/\w+$/.test(link))
  expect(links.toSorted()).toEqual(folders.map(({ name }) => `src/${name}`).toSorted())
})

test.each(pages)('%s sends nobody to what has moved', page => {
  const links = linksOf(page)
  // Guards against a reader that finds no links, with which the check below would pass on nothing.
  expect(links.length).toBeGreaterThan(30)
  const isThere = (link: string) => {
    const [file = '', heading] = link.split('#')
    return existsSync(file) && (!heading || headingsOf(file).includes(heading))
  }
  expect(links.filter(link => !isThere(link))).toEqual([])

  // Also where it is only named, as in the text of a link or in a command.
  const named =
    readFileSync(page, 'utf8').match(/\b[\w/]+\/[\w.]+\.(?:tsx?|css|csv|json|sql)\b/g) ?? []
  // A name may be written as seen from src or from the root; either will do.
  expect(named.filter(file => !existsSync(`src/${file}`) && !existsSync(file))).toEqual([])
})
