/*
 * Renders HTML blocks in a real browser and observes them from the outside, because the
 * application can't look into their frames. The documents in the tests post objects with a said
 * property to the application, and a listener on the window collects these in a shared list that
 * is emptied after each test. Heights are measured on the frame's element. Frames load and report
 * asynchronously, so most expectations poll, and checks that something did not happen come after a
 * message or a size that proves the page got that far.
 */
import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import '@quorvel/ui/styles.css'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { render } from 'vitest-browser-react'
import { page } from 'vitest/browser'
import { listenToFrame } from '../frame-messages.ts'
import { readHtmlBlockMessage } from './html-block-bridge.ts'
import { HtmlBlockPreview } from './html-block-preview.tsx'

const texts = { en: english }
const around = (children: ReactNode) => (
  <I18nProvider locale="en" resources={texts}>
    <TooltipProvider>{children}</TooltipProvider>
  </I18nProvider>
)
/**
 * Looks the frame up again on each call, because tests mount new ones. With several blocks, this
 * is the first frame in the document.
 */
const frame = () => document.querySelector('iframe')!
const heightOf = (element: Element) => Math.round(element.getBoundingClientRect().height)

/** Messages that the tests' documents send, in addition to the block's own. */
let said: unknown[] = []
/**
 * The block's own messages arrive at the same window but have no said property. The type is
 * checked first because the in operator throws for primitives, such as the number 0 that one test
 * sends.
 */
const hear = ({ data }: MessageEvent) => {
  if (typeof data === 'object' && data !== null && 'said' in data) said.push(data.said)
}
beforeEach(() => addEventListener('message', hear))
// Clearing the session storage as well keeps what a block stored there out of the next test.
afterEach(() => {
  removeEventListener('message', hear)
  said = []
  sessionStorage.clear()
})

it.each(['', '<!doctype html>'])('is as high as its page, also when that changes (%s)', async (doctype) => {
  const html = `${doctype}<style>body { margin: 8px } p { height: 200px; margin: 0 }</style><p onclick="this.style.height = '90px'">a</p>
    <script>addEventListener('message', ({ data }) => { if (data.height) document.querySelector('p').style.height = data.height })</script>`
  await render(around(<HtmlBlockPreview html={html} />))
  // The paragraph's 200px and the body's margins of 8px above and below make 216. The later
  // heights follow in the same way: 300 + 16 and 90 + 16. Going from 316 to 106 also shows that
  // the frame shrinks again.
  await expect.poll(() => heightOf(frame())).toBe(216)
  for (const [height, all] of [
    ['300px', 316],
    ['90px', 106],
  ] as const) {
    // The target has to be '*', because a sandboxed frame with an opaque origin matches no named
    // one. The block's own script ignores this message, which lacks its marker.
    frame().contentWindow!.postMessage({ height }, '*')
    await expect.poll(() => heightOf(frame())).toBe(all)
  }
})

it.each([
  { what: 'margins', html: '<div style="height: 200px">a</div><p>b</p>' },
  { what: 'margins of nested elements', html: '<div style="height: 200px">a</div><div><p>b</p></div>' },
  {
    what: 'the height of its frame',
    html: '<!doctype html><style>html, body { height: 100%; margin: 0 }</style><div style="height: 300px">a</div>',
  },
  {
    what: 'a positioned element',
    html: '<!doctype html><p>a</p><div style="position: absolute; top: 150px; height: 50px">b</div>',
  },
])('never scrolls a page with $what', async ({ html }) => {
  // The page itself measures how many pixels are hidden, as the application can't read its
  // scrolling element.
  const tell = `<script>setInterval(() => {
    const { scrollHeight, clientHeight } = document.scrollingElement
    parent.postMessage({ said: scrollHeight - clientHeight }, '*')
  }, 50)</script>`
  await render(around(<HtmlBlockPreview html={html + tell} />))
  // A frame that alternates between two heights would fit at some moments, so ten samples in a row
  // must be 0. The check of the length ensures that there are ten.
  await expect.poll(() => said.length > 10 && said.slice(-10).every((hidden) => hidden === 0)).toBe(true)
})

// The first two heights are ranges because the heading's size depends on the browser's font. The
// third is exact: the page is 300px higher than its frame at any height, which is more than 100,
// so endlessHeight chooses at least 400.
it.each([
  { what: 'a margin', html: '<style>body { min-height: 100vh }</style><h1>a</h1>', height: [60, 130] },
  {
    what: 'a padding',
    html: '<!doctype html><style>body { min-height: 100vh; margin: 0; padding: 20px }</style><h1>a</h1>',
    height: [60, 130],
  },
  {
    what: 'a first screen',
    html: '<!doctype html><style>body { margin: 0 }</style><div style="height: 100vh">a</div><div style="height: 300px">b</div>',
    height: [400, 400],
  },
])('keeps the height of a page that fills its frame and has $what', async ({ html, height: [least, most] }) => {
  // Tells its height on request, but only after the frames in which the block's own script would report a change.
  const answer = `<script>
    const tell = (frames) =>
      frames ? requestAnimationFrame(() => tell(frames - 1)) : parent.postMessage({ said: innerHeight }, '*')
    addEventListener('message', ({ data }) => data === 'height' && tell(3))
  </script>`
  let reported = 0
  // Reads the same reports as the block, to compare the last one with the height that the frame
  // really has.
  const stop = listenToFrame(
    // Reports can still arrive after a block was unmounted.
    () => document.querySelector('iframe')?.contentWindow,
    readHtmlBlockMessage,
    (message) => {
      if (message.type === 'height') reported = message.height
    },
  )
  onTestFinished(stop)
  // Settled means that three values agree: the height inside the page, the last report and the
  // height of the element. The list is emptied first, so that an earlier answer doesn't count.
  const isSettled = async () => {
    said = []
    frame().contentWindow!.postMessage('height', '*')
    await expect.poll(() => said).toHaveLength(1)
    return said[0] === reported && heightOf(frame()) === reported
  }
  const heights = []
  // Heights are cached by source, and this page's height depends on its frame. If a mount started
  // from the cached height and added to it, the heights would creep up, so four mounts have to
  // give the same one.
  for (let mount = 0; mount < 4; mount++) {
    const shown = await render(around(<HtmlBlockPreview html={html + answer} />))
    await expect.poll(() => getComputedStyle(frame()).visibility).toBe('visible')
    await expect.poll(isSettled).toBe(true)
    heights.push(heightOf(frame()))
    await shown.unmount()
  }
  // The second argument prints all heights when the test fails, as the set alone would hide their
  // order.
  expect(new Set(heights).size, String(heights)).toBe(1)
  expect(heights.at(-1)).toBeGreaterThanOrEqual(least)
  expect(heights.at(-1)).toBeLessThanOrEqual(most)
})

// Browsers may hold back animation frames in a cross-origin frame that is out of view, and
// reportChange waits for one. The margin of 5000px puts the block there.
it('keeps the height of a page that fills its frame while it is out of sight', async () => {
  const html = '<style>body { min-height: 100vh; margin: 0; padding: 20px }</style><h1>a</h1>'
  await render(
    around(
      <div style={{ marginTop: 5000 }}>
        <HtmlBlockPreview html={html} />
      </div>,
    ),
  )
  const heights = new Set<number>()
  // An observer also fires once when it starts to observe, so the set contains the starting
  // height. More than one entry therefore means that the height has changed since.
  const watcher = new ResizeObserver((changes) => changes.forEach(({ target }) => heights.add(heightOf(target))))
  watcher.observe(frame())
  onTestFinished(() => watcher.disconnect())
  // The first report is too high, because it includes the frame's own height.
  await expect.poll(() => heights.size).toBeGreaterThan(1)
  await expect.poll(() => heightOf(frame())).toBe(120)
})

// Each new paragraph can exceed the frame by the same 60px, which looks like a page that is always
// too high. If endlessHeight takes it for one, the frame returns to an earlier height, where the
// excess is larger, and that difference lifts the limit. The five increases also stay below the
// streak of 8 that freezes a block. Six paragraphs of 60px make 360.
it('follows a page that grows in equal steps', async () => {
  const html = `<!doctype html><style>body { margin: 0 } p { margin: 0; height: 60px }</style><p>a</p><script>
    let count = 1
    const timer = setInterval(() => {
      document.body.append(document.createElement('p'))
      if (++count === 6) clearInterval(timer)
    }, 20)</script>`
  await render(around(<HtmlBlockPreview html={html} />))
  await expect.poll(() => heightOf(frame())).toBe(360)
})

// The observer changes the size of the element it observes, which causes the loop error. The
// padding ends at 40px on every side, so the page becomes higher than 80px once the loop is over.
it('shows a chart although the browser reports a ResizeObserver loop', async () => {
  const html = `<div id="chart">a</div><script>
    let width = 0
    new ResizeObserver(() => { if (width < 40) chart.style.padding = ++width + 'px' }).observe(chart)
    addEventListener('error', ({ message }) => parent.postMessage({ said: message }, '*'))</script>`
  await render(around(<HtmlBlockPreview html={html} />))
  await expect.poll(() => said[0]).toMatch(/^ResizeObserver loop/)
  await expect.poll(() => heightOf(frame())).toBeGreaterThan(80)
  // This comes last, because before the error and the final height there would be no alert in any
  // case.
  expect(document.querySelector('[role=alert]')).toBeNull()
})

it('cuts off a long page until somebody asks for all of it', async () => {
  await render(around(<HtmlBlockPreview html="<style>body { margin: 0 }</style><div style='height:900px'>a</div>" />))
  // Measures the collapsed part while there is one, and the frame itself otherwise.
  const body = () => heightOf(document.querySelector('[data-collapsed]') ?? frame())
  await expect.poll(body).toBe(480)
  await page.getByRole('button', { name: 'Show all' }).click()
  // The dialog's parent is the element to which HtmlPreviewSurface gives the inline height.
  await expect.poll(() => heightOf(frame().closest('dialog')!.parentElement!)).toBe(900)
  expect(document.querySelector('[data-collapsed]')).toBeNull()
})

it('loads a page again for another theme only if it uses the theme', async () => {
  const root = document.documentElement
  onTestFinished(() => root.classList.remove('theme-dark'))
  // Tells the token's value and the preferred colour scheme each time the document loads, so the
  // number of messages is also the number of loads.
  const tells = (name: string) => `<script>
    const colour = getComputedStyle(document.documentElement).getPropertyValue('--foreground')
    parent.postMessage({ said: '${name} ' + colour + ' ' + matchMedia('(prefers-color-scheme: dark)').matches }, '*')
  </script>`
  // Merely mentioning a token gives a document the theme. The plain page therefore joins the name
  // from two strings at run time, so that its source doesn't contain it.
  await render(
    around(
      <>
        <HtmlBlockPreview html={`<p style="color: var(--foreground)">a</p>${tells('themed')}`} />
        <HtmlBlockPreview html={`<p>a</p>${tells('plain').replace("'--foreground'", "'--' + 'foreground'")}`} />
      </>,
    ),
  )
  await expect.poll(() => said.length).toBe(2)
  const light = said.find((text) => String(text).startsWith('themed'))
  expect(light).toMatch(/^themed (rgb|oklch|lab|color)\(/)
  // The token is undefined in this page. Its empty value leaves two spaces in a row.
  expect(said).toContain('plain  false')
  root.classList.add('theme-dark')
  // One more message means that one of the two pages loaded again, and the next line shows that it
  // was the themed one.
  await expect.poll(() => said.length).toBe(3)
  expect(said.at(-1)).toMatch(/^themed /)
  expect(said.at(-1)).not.toBe(light)
})

it('keeps a page of a foreign author away from the application', async () => {
  // Gives the application a stored value, so that a successful read would return it instead of an
  // error.
  localStorage.setItem('secret', 'x')
  onTestFinished(() => localStorage.removeItem('secret'))
  // Most attempts throw because the frame has an opaque origin. Opening a window returns null
  // instead of throwing. The last one is expected to work: replaceState returns undefined, so the
  // expression continues with the new query.
  const attempts = {
    storage: 'localStorage.getItem("secret")',
    session: 'sessionStorage.length',
    cookies: 'document.cookie',
    parent: 'parent.document.title',
    top: 'top.location.href',
    window: 'String(open("about:blank"))',
    query: 'history.replaceState(null, "", "?s=2") ?? location.search',
  }
  // Every attempt has a script of its own and catches its error, so a failure doesn't prevent the
  // others from reporting.
  const scripts = Object.entries(attempts).map(
    ([name, code]) =>
      `<script>try { said = ${code} } catch (error) { said = error.name }; parent.postMessage({ said: ['${name}', said] }, '*')</script>`,
  )
  await render(around(<HtmlBlockPreview html={scripts.join('')} />))
  await expect.poll(() => said.length).toBe(Object.keys(attempts).length)
  expect(Object.fromEntries(said as [string, unknown][])).toEqual({
    storage: 'SecurityError',
    session: 'SecurityError',
    cookies: 'SecurityError',
    parent: 'SecurityError',
    top: 'SecurityError',
    window: 'null',
    query: '?s=2',
  })
})

it('runs no document outside a sandbox', async () => {
  // This frame has no sandbox attribute and shares the application's origin, which is why its
  // contentDocument can be read below.
  const bare = document.createElement('iframe')
  bare.src = '/framed-document.html'
  document.body.append(bare)
  onTestFinished(() => bare.remove())
  await new Promise((resolve) => bare.addEventListener('load', resolve))
  // Added after the page has loaded, so this listener runs after those that the page registered
  // while loading.
  const received = new Promise((resolve) => bare.contentWindow!.addEventListener('message', resolve))
  bare.contentWindow!.postMessage('<script>parent.postMessage({ said: "ran" }, "*")</script>', '*')
  await received
  expect(said).toEqual([])
  // The one script belongs to the page itself. A second one would mean that the document in the
  // message had been written into it.
  expect(bare.contentDocument!.scripts).toHaveLength(1)
})

it('gives a document to its own frame alone, also after the frame was moved', async () => {
  const runs = `<script>parent.postMessage({ said: 'ran' }, '*')</script>`
  const { container } = await render(around(<HtmlBlockPreview html={runs} />))
  await expect.poll(() => said).toEqual(['ran'])
  const other = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => other.remove())
  const home = container.parentElement!
  // Moving an iframe in the DOM makes the browser load it again, so the new load has to receive
  // the document once more.
  other.append(container)
  await expect.poll(() => said).toEqual(['ran', 'ran'])
  home.append(container)
  await expect.poll(() => said).toHaveLength(3)

  // Listens before the navigation starts, so that its load event can't be missed.
  const loaded = new Promise((resolve) => frame().addEventListener('load', resolve, { once: true }))
  // Simulates a link to another site, whose page then requests the document.
  frame().contentWindow!.location.replace('/framed-document.html?elsewhere')
  await loaded
  // If that page received a response, it would arrive before this message from a new frame.
  await render(around(<HtmlBlockPreview html="<script>parent.postMessage({ said: 'last' }, '*')</script>" />))
  await expect.poll(() => said.at(-1)).toBe('last')
  // Three runs match the first load and the two moves. A fourth would mean that the page at the
  // other address had received the document as well.
  expect(said).toEqual(['ran', 'ran', 'ran', 'last'])
})

it('tells the line of a script error, and runs again on reload', async () => {
  const html = `<p>a</p>\n<script>\n  parent.postMessage({ said: 'ran' }, '*')\n  nothing.here()\n</script>`
  await render(around(<HtmlBlockPreview html={html} title="Chart" />))
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('Line 4: Uncaught ReferenceError: nothing is not defined')
  await page.getByRole('button', { name: 'Reload' }).click()
  await expect.poll(() => said).toEqual(['ran', 'ran'])
  // Reloading cleared the error, and the script failed again, so this alert comes from the second
  // run.
  await page.getByRole('alert').getByRole('button', { name: 'Show code' }).click()
  await expect.element(page.getByRole('tabpanel')).toHaveTextContent('nothing.here()')
})

it('covers the window without loading again', async () => {
  const html = `<script>parent.postMessage({ said: 'ran' }, '*')</script><p>a</p>`
  await render(around(<HtmlBlockPreview html={html} />))
  await page.getByRole('button', { name: 'Show in full window' }).click()
  // Half of the window's height is a loose limit that leaves room for the dialog's toolbar.
  await expect.poll(() => heightOf(frame())).toBeGreaterThan(innerHeight / 2)
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  await expect.poll(() => heightOf(frame())).toBeLessThan(100)
  // A frame that had been moved or given a new document would have run its script again and sent a
  // second message.
  expect(said).toEqual(['ran'])
})

// The first burst starts after 700ms, which gives the other block time to load. In the second
// case, the messages come from a nested window, so comparing their source with the block's own
// frame doesn't find the sender.
it.each([
  {
    by: 'its page',
    html: '<script>setInterval(() => { for (let i = 0; i < 1e4; i++) parent.postMessage(0, "*") }, 700)</script>',
  },
  {
    by: 'a frame in its page',
    html: `<iframe srcdoc="<script>setInterval(() => { for (let i = 0; i < 1e4; i++) parent.parent.postMessage(0, '*') }, 700)</script>"></iframe>`,
  },
])('removes a block if $by sends thousands of messages, and loads the others again', async ({ html }) => {
  const shown = await render(
    around(
      <>
        <HtmlBlockPreview html="<p>a</p><script>parent.postMessage({ said: 'loaded' }, '*')</script>" />
        <HtmlBlockPreview html={html} />
      </>,
    ),
  )
  await expect.element(shown.getByText('This page ran into an error')).toBeVisible()
  // The second message comes from the harmless block, which was loaded again.
  await expect.poll(() => said).toEqual(['loaded', 'loaded'])
  // The remaining frame is that of the harmless block. Frames inside a block's page aren't part of
  // this document and don't count here.
  expect(document.querySelectorAll('iframe')).toHaveLength(1)
})
