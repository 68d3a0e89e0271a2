import { readMarked } from '../../rich-content/blocks/frame-messages.ts'
import { frameScript } from '../../rich-content/blocks/frame-script.ts'

/** The key and the value of the marker of each message about a document's scroll position. */
export const BRIDGE_MARK = '__quorvel'
const TOKEN_PATTERN = /^[a-z0-9]+$/

export interface ScrollReport {
  y: number
  height: number
}

interface ScrollMessage extends ScrollReport {
  kind: 'scroll' | 'ready'
}

/** Only of the document with this token: one that has been replaced may still be talking. */
export function readScrollMessage(data: unknown, expectedToken: string): ScrollMessage | undefined {
  const { token, kind, y, height } = readMarked(data, BRIDGE_MARK, BRIDGE_MARK) ?? {}
  if (token !== expectedToken || (kind !== 'scroll' && kind !== 'ready')) return undefined
  return { kind, y: typeof y === 'number' ? y : 0, height: typeof height === 'number' ? height : 0 }
}

export const requestSync = (token: string) => ({ [BRIDGE_MARK]: BRIDGE_MARK, token, kind: 'request-sync' })
export const restoreScroll = (token: string, y: number) => ({ [BRIDGE_MARK]: BRIDGE_MARK, token, kind: 'restore', y })

/** Runs within the document. */
function reportScrolling(token: string): void {
  const mark = '__quorvel'
  const send = (kind: string) => {
    try {
      const height = Math.max(document.documentElement.scrollHeight, document.body?.scrollHeight ?? 0)
      parent.postMessage({ [mark]: mark, token, kind, y: scrollY || 0, height }, '*')
    } catch {
      // The page is gone, and with it whoever wanted to know.
    }
  }

  let isWaiting = false
  const reportScroll = () => {
    send('scroll')
    if (isWaiting) return
    isWaiting = true
    // Once more when the burst is over.
    requestAnimationFrame(() => {
      isWaiting = false
      send('scroll')
    })
  }

  let endHold = () => {}
  /** Keeps a position while images and scripts still change the document's height, until the reader or the document moves on. */
  const hold = (y: number) => {
    endHold()
    const target = Math.trunc(y)
    const apply = () => scrollTo(0, target)
    const held = new AbortController()
    const { signal } = held
    const sizes = new ResizeObserver(apply)
    endHold = () => {
      held.abort()
      sizes.disconnect()
    }
    apply()
    sizes.observe(document.documentElement)
    const scrollKeys = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'PageUp', 'PageDown', 'Home', 'End', ' ']
    addEventListener('wheel', endHold, { passive: true, signal })
    addEventListener('touchmove', endHold, { passive: true, signal })
    addEventListener('hashchange', endHold, { signal })
    addEventListener('keydown', ({ key }) => scrollKeys.includes(key) && endHold(), { signal })
    document.addEventListener('pointerdown', endHold, { capture: true, signal })
    const followLink = ({ target: clicked }: Event) => {
      const link = clicked instanceof Element ? clicked.closest('[href]')?.getAttribute('href') : undefined
      if (link?.startsWith('#') && link !== '#') endHold()
    }
    // Before the script that scrolls to the link's target.
    document.addEventListener('click', followLink, { capture: true, signal })
  }

  addEventListener('scroll', reportScroll, { passive: true })
  addEventListener('message', ({ source, data }) => {
    if (source !== parent || data?.[mark] !== mark || data.token !== token) return
    if (data.kind === 'restore' && typeof data.y === 'number') hold(data.y)
    if (data.kind === 'request-sync') send('ready')
  })
  addEventListener('pagehide', () => {
    send('scroll')
    endHold()
  })
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', () => send('ready'))
  else send('ready')
  addEventListener('load', () => send('ready'))
}

export const buildScrollBridge = (contentKey: string): string =>
  frameScript(reportScrolling, TOKEN_PATTERN.test(contentKey) ? contentKey : '')
