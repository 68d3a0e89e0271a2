import { z } from 'zod'
import type { Http } from '../http.ts'
import { overNetwork } from '../wordless-failure.ts'
import { lenient, maybe, number, record, text, word } from './fields.ts'
import { callsOf, orElse } from './shapes.ts'

export type ThemeMode = 'light' | 'dark'
const modes = lenient(z.array(word<ThemeMode>()), [])

export type StoreTheme = z.infer<typeof StoreThemeSchema>
const StoreThemeSchema = record({
  /** The same id as in the package's manifest. */
  id: z.string(),
  name: text,
  author: text,
  version: text,
  description: text,
  downloads: number,
  repo: text,
  modes,
  /** The colour modes that have a screenshot. */
  screenshots: modes,
  screenshot_revisions: maybe(z.record(z.string(), z.union([z.string(), z.number()]))),
})

export function themeStoreEndpoints(http: Http) {
  const { read, open } = callsOf(http)
  return {
    listStoreThemes: () => read('GET /api/theme-store/themes', orElse(z.array(StoreThemeSchema), [])),

    getStoreThemePackage: async (themeId: string) => {
      const answer = await open('GET /api/theme-store/themes/:themeId/package', { themeId })
      return new Uint8Array(await overNetwork(answer.arrayBuffer()))
    },

    getStoreThemeScreenshot: async (
      themeId: string,
      mode: ThemeMode,
      revision?: string | number,
      signal?: AbortSignal,
    ) => {
      const answer = await open('GET /api/theme-store/themes/:themeId/screenshot', {
        themeId,
        query: { mode, revision },
        signal,
      })
      return await overNetwork(answer.blob())
    },
  }
}
