import { RecentlyUsedMap } from '@quorvel/core/lib/recently-used-map.ts'
import { DIAGRAM_FONT } from './diagram-theme.ts'
// `?worker` builds a script that can run without the page's other scripts.
// oxlint-disable-next-line import/default -- the build adds the export
import mermaidScript from './mermaid-frame.ts?worker&url'

type Mermaid = (typeof import('mermaid'))['default']
let renderer: Promise<Mermaid> | undefined

/** Loaded when the first diagram is rendered. */
export const getMermaid = (): Promise<Mermaid> => (renderer ??= loadMermaid())

/**
 * Mermaid renders in a document of its own. In the page, the styles of a diagram could match what people have typed, such as a
 * password, and load an image for each match.
 */
const frame = document.createElement('iframe')
frame.inert = true
frame.style.cssText = 'position:fixed;top:0;left:0;width:100vw;height:0;border:0;visibility:hidden'

async function loadMermaid(): Promise<Mermaid> {
  document.body.append(frame)
  const { document: stage } = frame.contentWindow!
  stage.body.style.cssText = `margin:0;font-family:${DIAGRAM_FONT}`
  const script = stage.createElement('script')
  script.type = 'module'
  script.src = mermaidScript
  await new Promise((resolve, reject) => {
    script.addEventListener('load', resolve)
    script.addEventListener('error', reject)
    stage.head.append(script)
  })
  return (frame.contentWindow as unknown as { mermaid: Mermaid }).mermaid
}

/** Caches SVGs, because rendering a diagram blocks the page for about a tenth of a second. */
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
    const mermaid = await getMermaid()
    mermaid.initialize({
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
    })
    const { svg } = await mermaid.render(id, chart, frame.contentDocument!.body)
    drawn.set(keyOf(chart, theme), svg)
    return svg
  })
  last = turn.catch(() => {})
  return turn
}
