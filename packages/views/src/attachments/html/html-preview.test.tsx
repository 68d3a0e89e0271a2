import { I18nProvider } from '@quorvel/core/i18n/i18n-provider.tsx'
import english from '@quorvel/core/locales/en.ts'
import '@quorvel/ui/styles.css'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { page, userEvent } from 'vitest/browser'
import {
  ScrollRestorationProvider,
  type ExternalScrollSource,
  type ScrollEntry,
} from '../../platform/scroll-restoration.tsx'
import { HtmlPreviewAddress } from './html-preview-address-bar.tsx'
import { HtmlPreviewBody } from './html-preview-body.tsx'
import { HtmlViewportFrame } from './html-viewport-frame.tsx'
import { PageHtmlFrame } from './page-html-frame.tsx'
import { useHtmlPreviewLocation } from './use-html-preview-location.ts'
import { withWidthBridge, type HtmlViewport } from './viewport-width.ts'

const texts = { en: english }

/** Messages from the document's own script, without those that the preview's scripts send. */
let said: unknown[] = []
beforeEach(() => {
  said = []
  const hear = ({ data }: MessageEvent) => {
    if (typeof data === 'object' && data !== null && 'said' in data) said.push(data.said)
  }
  addEventListener('message', hear)
  onTestFinished(() => removeEventListener('message', hear))
})
const say = (code: string) => `parent.postMessage({ said: ${code} }, '*');`

function Preview({ html, address = '' }: { html: string; address?: string }) {
  const location = useHtmlPreviewLocation(address)
  return (
    <I18nProvider locale="en" resources={texts}>
      <HtmlPreviewAddress filename="report.html" address={location.address} onNavigate={location.navigate} />
      <div style={{ height: 200 }}>
        <HtmlPreviewBody html={html} title="report.html" location={location} />
      </div>
    </I18nProvider>
  )
}

const bar = () => page.getByRole('textbox', { name: 'Address within the file' })
const go = async (address: string) => {
  await bar().fill(address)
  await userEvent.keyboard('{Enter}')
}

it('gives a document an address of its own, which follows it and can be changed', async () => {
  const html = `<!doctype html><p id="end">a</p><script>
    ${say("location.search + location.hash + ' ' + document.compatMode")}
    addEventListener('message', ({ data }) => data.go && history.pushState(null, '', data.go))
    addEventListener('hashchange', () => { ${say('location.hash')} })
  </script>`
  await render(<Preview html={html} address="?s=1" />)
  await expect.poll(() => said).toEqual(['?s=1 CSS1Compat'])
  await expect.element(bar()).toHaveValue('?s=1')
  // Changing only the fragment must not reload the document.
  await go('?s=1#end')
  await expect.poll(() => said).toEqual(['?s=1 CSS1Compat', '#end'])
  await go('s=2')
  await expect.poll(() => said.at(-1)).toBe('?s=2 CSS1Compat')
  document.querySelector('iframe')!.contentWindow!.postMessage({ go: '?s=3' }, '*')
  await expect.element(bar()).toHaveValue('?s=3')
  await bar().fill('x')
  await userEvent.keyboard('{Escape}')
  await expect.element(bar()).toHaveValue('?s=3')
})

it('loads the document again for a link to a query, but not without a click', async () => {
  vi.spyOn(navigator, 'userActivation', 'get').mockReturnValue({ isActive: false, hasBeenActive: true })
  onTestFinished(() => void vi.restoreAllMocks())
  const click = `document.querySelector('a').click()`
  await render(
    <Preview html={`<a href="?next">a</a><script>${say('location.search')} ${click}; ${say("'clicked'")}</script>`} />,
  )
  await expect.poll(() => said).toEqual(['', 'clicked'])
  await go('?other')
  await expect.poll(() => said).toEqual(['', 'clicked', '?other', 'clicked'])
})

function Sized({ html, viewport }: { html: string; viewport: HtmlViewport }) {
  const location = useHtmlPreviewLocation()
  return (
    <I18nProvider locale="en" resources={texts}>
      <div style={{ width: 400, height: 300 }}>
        <HtmlViewportFrame viewport={viewport}>
          <HtmlPreviewBody html={withWidthBridge(html)} title="a" location={location} />
        </HtmlViewportFrame>
      </div>
    </I18nProvider>
  )
}

it.each([
  { content: 'fits', html: '<p>a</p>', viewport: 'fill', shown: /^400 $/ },
  { content: 'is wider', html: '<div style="width:784px">a</div>', viewport: 'fill', shown: /^792 792 × \d+ · 51%$/ },
  { content: 'is always too wide', html: '<div style="width:150vw">a</div>', viewport: 'fill', shown: /^400 $/ },
  { content: 'is tried on a phone', html: '<p>a</p>', viewport: 'phone', shown: /^390 390 × \d+$/ },
] as const)('lays out a page that $content', async ({ html, viewport, shown }) => {
  const widths = ['load', 'resize'].map((type) => `addEventListener('${type}', () => { ${say('innerWidth')} });`)
  const { container } = await render(<Sized html={`${html}<script>${widths.join('')}</script>`} viewport={viewport} />)
  await expect.poll(() => `${String(said.at(-1))} ${container.querySelector('p')?.textContent ?? ''}`).toMatch(shown)
})

it('comes back to where its document was scrolled', async () => {
  const sources = new Map<string, ExternalScrollSource | null>()
  const saved = new Map<string, ScrollEntry | undefined>()
  const adapter = {
    get: (key: string) => saved.get(key),
    registerExternalSource: (key: string, source: ExternalScrollSource | null) => void sources.set(key, source),
  }
  function Page({ html }: { html: string }) {
    const location = useHtmlPreviewLocation()
    return (
      <ScrollRestorationProvider adapter={adapter}>
        <div style={{ height: 200 }}>
          <PageHtmlFrame html={html} title="a" location={location} />
        </div>
      </ScrollRestorationProvider>
    )
  }
  const html = `<div style="height:2000px">a</div><script>
    addEventListener('message', ({ data }) => data.to && scrollTo(0, data.to))
    addEventListener('scroll', () => { ${say('scrollY')} })
  </script>`
  const first = await render(<Page html={html} />)
  const [key] = sources.keys()
  const position = () => sources.get(key)?.capture()
  await expect.poll(() => position()?.height).toBeGreaterThan(1900)
  document.querySelector('iframe')!.contentWindow!.postMessage({ to: 800 }, '*')
  await expect.poll(() => position()?.top).toBe(800)
  saved.set(key, position())
  await first.unmount()
  expect(sources.get(key)).toBeNull()

  said = []
  const second = await render(<Page html={html} />)
  await expect.poll(() => said.at(-1)).toBe(800)
  await second.unmount()
  // A changed document must start at its top instead of the restored position.
  await render(<Page html={`${html}<p>more</p>`} />)
  await expect.poll(() => position()?.height).toBeGreaterThan(1900)
  expect(position()?.top).toBe(0)
})
