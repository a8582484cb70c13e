/*
 * Reads the stylesheets of the source tree as text and searches them with patterns: custom
 * properties must be defined somewhere, and sizes and colours must not be written out by hand.
 * Offenders are collected as "file: value" and compared with an empty list, so a failure names
 * them all. The last test loads the image table under two package ids and compares the entries.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { themeProperties } from './theme'

const source = join(import.meta.dirname, '..')
const read = (file: string) => readFile(join(source, file), 'utf8')
/**
 * Gives the whole of each match, so patterns keep context out with lookarounds. They need the g
 * flag, or matchAll throws.
 */
const variables = (code: string, pattern: RegExp) =>
  [...code.matchAll(pattern)].map(([name]) => name)

test('every variable that a stylesheet reads is set by the theme, the frame or its own widget', async () => {
  const shared = new Set([
    ...Object.keys(themeProperties),
    ...variables(await read('ui/base.css'), /--[\w-]+(?=:)/g),
  ])
  const sheets = (await readdir(source, { recursive: true })).filter(file =>
    file.endsWith('.module.css'),
  )
  const unknown: string[] = []
  for (const file of sheets) {
    const sheet = await read(file)
    // A stylesheet without a component of the same name counts as having an empty one.
    const widget = await read(file.replace('.module.css', '.tsx')).catch(() => '')
    // The optional quote also finds properties set in a style object, such as '--size': in the
    // component.
    const own = variables(sheet + widget, /--[\w-]+(?='?:)/g)
    // Takes the name right after var(, so var(--muted) gives --muted.
    const strange = variables(sheet, /(?<=var\()--[\w-]+/g).filter(
      name => !shared.has(name) && !own.includes(name),
    )
    unknown.push(...strange.map(name => `${file}: ${name}`))
  }
  // Without this, a search that found no stylesheets would pass.
  expect(sheets.length).toBeGreaterThan(20)
  expect(unknown).toEqual([])
})

/** Parts of drawings: bars, marks and the phone that is drawn around the app on a desktop. */
const drawings = ['ui/PhoneFrame.module.css', 'ui/BatteryView.module.css']

test('sizes of texts, radii and colours come from the theme', async () => {
  // Zero and percentages are allowed for radii: 8px is caught, 0 and 50% are not.
  const own = [
    /#[\da-f]{3,8}\b/gi,
    /\b(?:rgb|hsl)a?\([^)]*\)/g,
    /(?<=[\s:])(?:white|black|red|green|gray|grey|orange)(?=[\s;,])/g,
    /font(?:-size)?:[^;]*\d(?:r?em|px)[^;]*/g,
    /border-radius:[^;]*[1-9]\d*(?:r?em|px)[^;]*/g,
  ]
  const sheets = (await readdir(source, { recursive: true })).filter(
    file => file.endsWith('.module.css') && !drawings.includes(file),
  )
  const found: string[] = []
  for (const file of sheets) {
    const sheet = await read(file)
    found.push(...own.flatMap(kind => variables(sheet, kind)).map(value => `${file}: ${value}`))
  }
  expect(found).toEqual([])
})

test('the partner edition has its own logo and copper testers', async () => {
  const load = async (packageId: string) => {
    // Modules are cached, so both the platform and the images are loaded afresh. The package id
    // has to be set before the images are imported.
    vi.resetModules()
    const { useMemoryPlatform } = await import('../platform/standIns/memory')
    useMemoryPlatform({ device: { packageId } })
    return (await import('./images')).IMAGE_CONSTANT
  }
  const main = await load('app.marvex')
  const partner = await load('app.brolvik.tarnello')
  const names = Object.keys(main) as (keyof typeof main)[]
  // The names come in the order of the image table, and any further difference fails.
  expect(names.filter(name => main[name] !== partner[name])).toEqual([
    'NewLogo',
    'CULite',
    'CUIcon',
    'CUPOEIcon',
  ])
})
