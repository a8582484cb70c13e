/*
 * Adds link tags to the built page for chunks and styles that are needed soon after the start. For
 * each given module it finds the chunk that contains it, then follows that chunk's static imports
 * and collects everything in one map, whose entries become tags in the head. Paths of modules are
 * resolved against the root that Vite reports beforehand.
 */
import { join } from 'node:path'
import type { HtmlTagDescriptor, Plugin, Rollup } from 'vite'

/**
 * Lets the page fetch at once what it would only ask for one after the other: the given modules,
 * which it imports late, with all that they import.
 */
export function preloads(modules: string[]): Plugin {
  let root = ''
  return {
    name: 'preloads',
    apply: 'build',
    configResolved(config) {
      root = config.root
    },
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter(
          (file): file is Rollup.OutputChunk => file.type === 'chunk',
        )
        const found = new Map<string, HtmlTagDescriptor>()
        const add = (file: string, attrs: Record<string, string | boolean>) => {
          // What the page already names needs no second tag.
          if (!html.includes(file))
            found.set(file, {
              tag: 'link',
              attrs: { ...attrs, crossorigin: true, href: `./${file}` },
              injectTo: 'head',
            })
        }
        const addChunk = (chunk: Rollup.OutputChunk | undefined) => {
          // Once a chunk is recorded its imports are not walked again, which also ends the walk
          // when two chunks import each other.
          if (!chunk || found.has(chunk.fileName)) return
          add(chunk.fileName, { rel: 'modulepreload' })
          for (const style of chunk.viteMetadata?.importedCss ?? [])
            add(style, { rel: 'stylesheet' })
          for (const file of chunk.imports)
            addChunk(chunks.find(({ fileName }) => fileName === file))
        }
        for (const module of modules) {
          const path = join(root, module)
          const chunk = chunks.find(({ moduleIds }) => moduleIds.includes(path))
          // A module that was moved or renamed stops the build here instead of silently losing its
          // preload.
          if (!chunk) throw new Error(`There is no "${module}" to preload`)
          addChunk(chunk)
        }
        return [...found.values()]
      },
    },
  }
}
