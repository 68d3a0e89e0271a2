import { readMarked } from '../../rich-content/blocks/frame-messages.ts'
import { frameScript, splitAtDoctype } from '../../rich-content/blocks/frame-script.ts'
import { HTML_PREVIEW_ADDRESS_MAX_LENGTH } from './html-preview-address.ts'

/** The marker of each message about a document's address. Its value is the number 1. */
const HTML_PREVIEW_LOCATION_KEY = '__quorvelHtmlLocation'

/** "location": where the document is. "navigate": a reader followed a link that needs the document to load again. */
export interface HtmlPreviewLocationMessage {
  type: 'location' | 'navigate'
  value: string
}

export const moveToFragment = (value: string) => ({ [HTML_PREVIEW_LOCATION_KEY]: 1, type: 'hash', value })

export function readHtmlPreviewLocationMessage(data: unknown): HtmlPreviewLocationMessage | undefined {
  const { type, value } = readMarked(data, HTML_PREVIEW_LOCATION_KEY, 1) ?? {}
  if (type !== 'location' && type !== 'navigate') return undefined
  if (typeof value !== 'string' || value.length > HTML_PREVIEW_ADDRESS_MAX_LENGTH) return undefined
  if (value === '' ? type === 'navigate' : !/^[?#]/.test(value)) return undefined
  return { type, value }
}

/** Runs within the document, before any script of the author. */
function keepAddress(initialAddress: string): void {
  const send = (type: string, value: string) => parent.postMessage({ __quorvelHtmlLocation: 1, type, value }, '*')
  let known = initialAddress
  const report = () => {
    const now = location.search + location.hash
    if (now !== known) send('location', now)
    known = now
  }

  for (const name of ['pushState', 'replaceState'] as const) {
    const change = history[name].bind(history)
    history[name] = (state, unused, target) => {
      // Against the document's own address, whatever its base element says.
      const isWithin = typeof target === 'string' && /^[?#]/.test(target)
      change(state, unused, isWithin ? new URL(target, location.href) : target)
      report()
    }
  }
  try {
    if (initialAddress) history.replaceState(null, '', initialAddress)
  } catch {
    // The document then has no address, as without this script.
  }
  report()
  addEventListener('hashchange', report)
  addEventListener('popstate', report)

  // On the window, so that the document's own handlers come first.
  addEventListener('click', (event) => {
    const link = event.target instanceof Element ? event.target.closest('[href]')?.getAttribute('href') : undefined
    if (event.defaultPrevented || !link) return
    if (link.startsWith('?')) {
      event.preventDefault()
      send('navigate', link)
    } else if (link.startsWith('#') && link !== '#') {
      event.preventDefault()
      location.hash = link
    }
  })
  addEventListener('message', ({ source, data }) => {
    if (source !== parent || data?.['__quorvelHtmlLocation'] !== 1) return
    if (data.type === 'hash' && typeof data.value === 'string') location.hash = data.value
  })
}

/** Gives a document a query and a fragment of its own, and has it tell where it goes. */
export function withLocationBridge(html: string, initialAddress: string): string {
  const [doctype, rest] = splitAtDoctype(html)
  return doctype + frameScript(keepAddress, initialAddress) + rest
}
