import type { Plugin } from 'vite'

/** The issues page and its default view, which most users see first. */
const firstPage = /[\\/](screens[\\/]issues|board-view)\.tsx$/

/** Large libraries that would slow down every start. Load them on first use, or after the first page is visible. */
const heavy =
  /node_modules[\\/](@tiptap|prosemirror-\w+|yjs|markdown-it|highlight\.js|katex|mermaid|emojibase-data|pinyin-pro|posthog-js|react-day-picker|recharts)[\\/]/

const initial = (name: string, test?: RegExp) => ({ name, test, tags: ['$initial' as const] })

/**
 * Splits the code for the start into a few files of similar size, which the browser can parse in parallel. By default
 * the bundler creates a file for each set of modules that pages share, so the first page would need 150 requests. A
 * module is added to the first group that matches it.
 */
const groups = [
  { name: 'head-start', test: /[\\/](head-start|join-fragments)\.ts$|preload-helper/ },
  initial('start-react', /node_modules[\\/]react(-dom)?[\\/]/),
  initial('start-controls', /@base-ui/),
  initial('start-libraries', /node_modules/),
  initial('start-data', /packages[\\/]core/),
  initial('start-views', /packages[\\/](ui|views|ee)/),
  initial('start'),
  { name: 'first-page', test: firstPage },
]

/** The names of the scripts that run at the start. */
export const startScripts = new Set(['index', ...groups.map(({ name }) => name)])

/** Bundles the code for the start into a few files. The build fails if that code imports one of the heavy libraries. */
export function startCode(): Plugin {
  return {
    name: 'start-code',
    apply: 'build',
    /**
     * Adds two tags to the HTML page. The script tag runs `head-start` before the other code has loaded. The main script
     * imports the same file, but the browser runs it only once. The link tag loads the first page's code in advance,
     * because the main script imports it late.
     */
    transformIndexHtml: {
      order: 'post',
      handler(_, { bundle }) {
        const fileOf = (name: string) => {
          const chunk = Object.values(bundle ?? {}).find((file) => file.type === 'chunk' && file.name === name)
          if (!chunk) throw new Error(`The build has no file "${name}"`)
          return `./${chunk.fileName}`
        }
        return [
          { tag: 'script', attrs: { type: 'module', crossorigin: true, src: fileOf('head-start') } },
          { tag: 'link', attrs: { rel: 'modulepreload', crossorigin: true, href: fileOf('first-page') } },
        ]
      },
    },
    outputOptions: (options) => ({ ...options, codeSplitting: { groups } }),
    generateBundle() {
      const roots = [...this.getModuleIds()].filter((id) => this.getModuleInfo(id)?.isEntry || firstPage.test(id))
      const roads = new Map(roots.map((id) => [id, [id]]))
      for (const [id, road] of roads) {
        if (heavy.test(id))
          this.error(
            `Every start would load this. Put a lazyComponent or an import() on its road:\n${road.join('\n→ ')}`,
          )
        for (const next of this.getModuleInfo(id)?.importedIds ?? [])
          if (!roads.has(next)) roads.set(next, [...road, next])
      }
    },
  }
}
