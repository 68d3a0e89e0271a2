import type { Plugin } from 'vite'

/** The page that most starts end on, in the view that it has until a person chooses another. */
const firstPage = /[\\/](screens[\\/]issues|board-view)\.tsx$/

/** Each of these would make every start noticeably slower. They come with their first use, or once the first page stands. */
const heavy =
  /node_modules[\\/](@tiptap|prosemirror-\w+|yjs|markdown-it|highlight\.js|katex|mermaid|emojibase-data|pinyin-pro|posthog-js|react-day-picker|recharts)[\\/]/

const initial = (name: string, test?: RegExp) => ({ name, test, tags: ['$initial' as const] })

/**
 * Left to itself the bundler makes a file of all that two screens share: 150 requests before the first line runs. A few files of
 * like size are better than one, as the browser reads each on a thread of its own. A module goes into the first group that takes it.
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

/** Packs what a start needs into a few files, and fails the build when something heavy has got among it. */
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
