import { RecentlyUsedMap } from '@quorvel/core/lib/recently-used-map.ts'
import type { MermaidConfig } from 'mermaid'
import { DIAGRAM_FONT } from './diagram-theme.ts'
import { drawInFrame } from './mermaid-frame.ts'

/** Caches SVGs, because rendering a diagram takes about a tenth of a second. */
const drawn = new RecentlyUsedMap<string, string>(100)
const keyOf = (chart: string, theme: Record<string, string>) => `${JSON.stringify(theme)}\0${chart}`

export const findDrawnDiagram = (chart: string, theme: Record<string, string>): string | undefined =>
  drawn.get(keyOf(chart, theme))

/** Mermaid has a single global configuration, so diagrams are rendered one after another. */
let last: Promise<unknown> = Promise.resolve()

/**
 * Returns the diagram as SVG. `id` prefixes the ids of its elements and must be unique in the page. Rejects with
 * an error message for an invalid source.
 */
export function renderDiagram(id: string, chart: string, theme: Record<string, string>): Promise<string> {
  const turn = last.then(async () => {
    const found = findDrawnDiagram(chart, theme)
    if (found !== undefined) return found
    const config: MermaidConfig = {
      startOnLoad: false,
      securityLevel: 'strict',
      theme: 'base',
      look: 'classic',
      htmlLabels: false,
      themeVariables: theme,
      suppressErrorRendering: true,
      fontFamily: DIAGRAM_FONT,
      // Directives in a diagram can't change these settings. HTML labels would insert the author's elements into the
      // application's page.
      secure: [
        'secure',
        'securityLevel',
        'startOnLoad',
        'maxTextSize',
        'suppressErrorRendering',
        'maxEdges',
        'htmlLabels',
      ],
    }
    const svg = await drawInFrame({ id, chart, config })
    drawn.set(keyOf(chart, theme), svg)
    return svg
  })
  last = turn.catch(() => {})
  return turn
}
