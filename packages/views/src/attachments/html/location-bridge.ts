import { readMarked } from '../../rich-content/blocks/frame-messages.ts'
import { frameScript, splitAtDoctype } from '../../rich-content/blocks/frame-script.ts'
import { HTML_PREVIEW_ADDRESS_MAX_LENGTH } from './html-preview-address.ts'

/** The key that marks messages about a document's URL. Its value is always 1. */
const HTML_PREVIEW_LOCATION_KEY = '__quorvelHtmlLocation'

/**
 * "location" reports the document's current URL. "navigate" means that the user has clicked a link for which the
 * document must be reloaded.
 */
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

/** This function runs inside the document, before its own scripts. */
function keepAddress(initialAddress: string): void {
  const send = (type: string, value: string) => reportToApplication({ __quorvelHtmlLocation: 1, type, value })
  let known = initialAddress
  const report = () => {
    const now = location.search + location.hash
    if (now !== known) send('location', now)
    known = now
  }

  for (const name of ['pushState', 'replaceState'] as const) {
    const change = history[name].bind(history)
    history[name] = (state, unused, target) => {
      // Resolves the URL relative to the document. Otherwise the browser would resolve it relative to the document's
      // `base` element.
      const isWithin = typeof target === 'string' && /^[?#]/.test(target)
      change(state, unused, isWithin ? new URL(target, location.href) : target)
      report()
    }
  }
  try {
    if (initialAddress) history.replaceState(null, '', initialAddress)
  } catch {
    // The browser doesn't allow a URL for this document. The preview then works without one.
  }
  report()
  addEventListener('hashchange', report)
  addEventListener('popstate', report)

  // The listener is on the window, so that the document's own click handlers run first and can prevent the default
  // action.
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

/** Adds a script to a document that sets its query and fragment and reports when they change. */
export function withLocationBridge(html: string, initialAddress: string): string {
  const [doctype, rest] = splitAtDoctype(html)
  return doctype + frameScript(keepAddress, initialAddress) + rest
}
