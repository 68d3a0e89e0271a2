/*
 * Tests diagrams in a real browser, from the drawing of a chart to the block, its full-screen
 * viewer and the exported files. Some tests call renderDiagram directly with the fallback theme,
 * while others mount MermaidBlock inside the providers that it needs. The inline frame is
 * sandboxed, so the tests read its srcdoc attribute instead of its document. Session storage is
 * emptied before each test.
 */
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import '@quorvel/ui/styles.css'
import type { ReactNode } from 'react'
import { beforeEach, expect, it } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import { getMermaidThemeVariables } from './diagram-theme.ts'
import { buildExportSvg, diagramFilenameStem, mergeStyleAttribute, renderSvgToPngBlob } from './export-diagram.ts'
import { MermaidBlock } from './mermaid-block.tsx'
import { renderDiagram } from './render-diagram.ts'

const texts = { en: english }
const around = (children: ReactNode) => (
  <I18nProvider locale="en" resources={texts}>
    <TooltipProvider>{children}</TooltipProvider>
  </I18nProvider>
)
const flow = 'flowchart LR\n  A[Order] --> B[Paid]'
/**
 * Without a host element, the colours are the fixed fallbacks and don't depend on the styles of
 * the page.
 */
const theme = getMermaidThemeVariables(null)
const inlineFrame = () => document.querySelector<HTMLIFrameElement>('[data-dynamic-block] iframe')

beforeEach(() => sessionStorage.clear())

/** Loads an exported diagram and returns its pixels. */
async function pixelsOf(png: Blob) {
  const bitmap = await createImageBitmap(png)
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!
  context.drawImage(bitmap, 0, 0)
  const { data } = context.getImageData(0, 0, bitmap.width, bitmap.height)
  // Reads the four bytes of a pixel as one 32-bit number, so that the set holds one entry for each
  // distinct colour.
  const colours = new Set(new Uint32Array(data.buffer))
  return { width: bitmap.width, height: bitmap.height, colours: colours.size }
}

it('draws a diagram, shows what is wrong with a broken one, and recovers', async () => {
  const { rerender } = await render(around(<MermaidBlock chart={flow} title="Orders" />))
  await expect.poll(() => inlineFrame()?.srcdoc).toContain('Order')
  // An empty sandbox attribute applies all restrictions, so no script can run in the shown
  // diagram.
  expect(inlineFrame()!.getAttribute('sandbox')).toBe('')
  // The arrow has no target, which makes Mermaid's parser fail. The block then offers no
  // full-screen button, because there is no diagram to open.
  await rerender(around(<MermaidBlock chart="flowchart LR\n A --" />))
  await expect.element(page.getByRole('alert')).toHaveTextContent(/Could not draw this diagram.*Parse error/)
  await expect.element(page.getByRole('button', { name: 'Show in full window' })).not.toBeInTheDocument()
  await rerender(around(<MermaidBlock chart={`${flow} --> C[Sent]`} />))
  await expect.poll(() => inlineFrame()?.srcdoc).toContain('Sent')
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})

it('draws the same diagram only once', async () => {
  const chart = `${flow} --> Again`
  // Both requests start before either has finished, so they must share a drawing that is still in
  // progress. The third request below comes after it has finished.
  const [one, other] = await Promise.all(['one', 'other'].map((id) => renderDiagram(id, chart, theme)))
  // The id is part of each drawing.
  expect(other).toBe(one)
  expect(await renderDiagram('third', chart, theme)).toBe(one)
  // The theme's colours end up in the SVG, so another line colour needs a drawing of its own.
  expect(await renderDiagram('dark', chart, { ...theme, lineColor: 'rgb(0, 0, 0)' })).not.toBe(one)
})

it('lets no other frame change what a diagram shows', async () => {
  // drawInFrame keeps its frame for 30 seconds after the last request, so this drawing leaves one
  // in the page that the messages below can reach.
  await renderDiagram('first', `${flow} --> First`, theme)
  // Mermaid's frame runs a string message as a script, but ignores messages whose source isn't its
  // parent. If it ran this one, the second diagram would contain "Changed" instead of "Second".
  const code = 'mermaid.render = async () => ({ svg: "<svg>Changed</svg>" })'
  const other = document.createElement('iframe')
  other.sandbox.add('allow-scripts')
  other.srcdoc = `<script>
    for (let i = 0; i < parent.length; i++) parent[i].postMessage(${JSON.stringify(code)}, '*')
    parent.postMessage('sent', '*')
  </script>`
  // Listens before the frame is added, so that the message can't be missed. It is sent after the
  // loop, when all the other messages are already on their way.
  const sent = new Promise((resolve) => addEventListener('message', ({ data }) => data === 'sent' && resolve(data)))
  document.body.append(other)
  await sent
  expect(await renderDiagram('second', `${flow} --> Second`, theme)).toContain('Second')
  other.remove()
})

it("lets no diagram put its own elements into the application's page", async () => {
  const added: string[] = []
  const observer = new MutationObserver((changes) => {
    for (const { addedNodes } of changes)
      for (const node of addedNodes)
        if (node instanceof Element)
          added.push(...[node, ...node.querySelectorAll('*')].map(({ nodeName }) => nodeName))
  })
  observer.observe(document.body, { childList: true, subtree: true })
  // The chart itself asks for HTML labels and loose security. The expectations below hold only if
  // these wishes don't reach the result.
  const options = '{"htmlLabels": true, "flowchart": {"htmlLabels": true}, "securityLevel": "loose"}'
  const svg = await renderDiagram(
    'hostile',
    `%%{init: ${options}}%%\nflowchart LR\n  A["<img src='/x' onerror='alert(1)'>b"] --> B\n  click B "javascript:alert(1)"`,
    theme,
  )
  observer.disconnect()
  expect(added.map((name) => name.toLowerCase())).not.toContain('img')
  expect(svg).not.toMatch(/<img|onerror|javascript:/)
})

it.each([
  ['flowchart', flow],
  ['sequenceDiagram', 'sequenceDiagram\n  Buyer->>Shop: A rather long order with many words\n  Shop-->>Buyer: Thanks'],
  ['journey', 'journey\n  title My day\n  section Work\n    Write: 5: Me\n    Read a lot: 3: Me, You'],
])('exports a %s as SVG that any reader takes, and as PNG', async (_, chart) => {
  const svg = await renderDiagram('exported', chart, theme)
  // The fractional height tests the rounding: at the default pixel ratio of 2, 150.4 becomes 300.8
  // and then 301 pixels.
  const size = { width: 300, height: 150.4 }
  const standalone = buildExportSvg(svg, { background: 'rgb(1, 2, 3)', fontFamily: 'Arial', ...size })!
  // Parsing as strict XML finds markup that an HTML parser would silently repair. The root element
  // then wouldn't be an svg.
  const root = new DOMParser().parseFromString(standalone, 'application/xml').documentElement
  expect([root.nodeName, root.firstElementChild?.getAttribute('fill')]).toEqual(['svg', 'rgb(1, 2, 3)'])
  const { colours, ...pixels } = await pixelsOf(await renderSvgToPngBlob(standalone, size))
  expect(pixels).toEqual({ width: 600, height: 301 })
  // An image with nothing but its background would have a single colour.
  expect(colours).toBeGreaterThan(3)
})

it('makes no image of markup that is none', () => {
  const options = { background: '#fff', fontFamily: 'Arial', width: 1, height: 1 }
  // This is well-formed XML with the wrong root element, whereas the next one has an element that
  // isn't closed.
  expect(buildExportSvg('<p>a</p>', options)).toBeUndefined()
  expect(buildExportSvg('<svg><g></svg>', options)).toBeUndefined()
})

it('rewrites a style attribute as text', () => {
  // The upper-case name is matched in lower case and keeps its place with the new value. "odd" has
  // no colon and ": x" has no name, so both are dropped. The new font goes to the end.
  const old = 'max-width: 40px; BACKGROUND-COLOR: red; odd; : x; color: blue'
  const overrides = { 'background-color': 'white', 'font-family': 'Arial' }
  expect(mergeStyleAttribute(old, overrides, ['max-width'])).toBe(
    'background-color: white; color: blue; font-family: Arial',
  )
})

// The first name stops after four words: flowchart, LR, A and Order. In the second, the front
// matter and the comment don't count. The third has no words left and gets the default name.
it.each([
  [flow, 'flowchart-lr-a-order'],
  ['---\ntitle: x\n---\n%% note\npie "Ünits" : 3', 'pie-ünits-3'],
  ['%% nothing', 'diagram'],
])('names the files of %j %s', (chart, name) => expect(diagramFilenameStem(chart)).toBe(name))

it('opens over the window, zooms, and shows its source', async () => {
  await page.viewport(1000, 700) // large enough to show the diagram at its natural size
  await render(around(<MermaidBlock chart={flow} />))
  await expect.poll(inlineFrame).toBeTruthy()
  const opener = page.getByRole('button', { name: 'Show in full window' })
  await opener.click()
  const viewer = page.getByRole('dialog')
  await expect.element(viewer.getByRole('application')).toHaveFocus()
  // The initial zoom depends on the fonts that have loaded, so reset it.
  await viewer.getByRole('button', { name: 'Actual size' }).click()
  await expect.element(viewer.getByText('100%')).toBeVisible()
  await viewer.getByRole('button', { name: 'Zoom in' }).click()
  await expect.element(viewer.getByText('125%')).toBeVisible()
  await viewer.getByRole('button', { name: 'Show code' }).click()
  await expect.element(viewer.getByText('A[Order]')).toBeVisible()
  // Zooming makes no sense while the source is shown, but the zoom of 125% must survive the switch
  // and be there again afterwards.
  await expect.element(viewer.getByRole('button', { name: 'Zoom in' })).toBeDisabled()
  await viewer.getByRole('button', { name: 'Show diagram' }).click()
  await expect.element(viewer.getByText('125%')).toBeVisible()
  await viewer.getByRole('button', { name: 'Close' }).click()
  // Closing returns the focus to the button that opened the viewer, so keyboard users keep their
  // place.
  await expect.element(opener).toHaveFocus()
})
