import { readMarked } from '../../rich-content/blocks/frame-messages.ts'
import { frameScript } from '../../rich-content/blocks/frame-script.ts'

/** The key that marks messages about a document's scroll position. Its value is the same text. */
export const BRIDGE_MARK = '__quorvel'
const TOKEN_PATTERN = /^[a-z0-9]+$/

export interface ScrollReport {
  y: number
  height: number
}

interface ScrollMessage extends ScrollReport {
  kind: 'scroll' | 'ready'
}

/**
 * Reads a message from the document. Returns undefined for other tokens, because a replaced document may still send
 * messages.
 */
export function readScrollMessage(data: unknown, expectedToken: string): ScrollMessage | undefined {
  const { token, kind, y, height } = readMarked(data, BRIDGE_MARK, BRIDGE_MARK) ?? {}
  if (token !== expectedToken || (kind !== 'scroll' && kind !== 'ready')) return undefined
  return { kind, y: typeof y === 'number' ? y : 0, height: typeof height === 'number' ? height : 0 }
}

export const requestSync = (token: string) => ({ [BRIDGE_MARK]: BRIDGE_MARK, token, kind: 'request-sync' })
export const restoreScroll = (token: string, y: number) => ({ [BRIDGE_MARK]: BRIDGE_MARK, token, kind: 'restore', y })

/** This function runs inside the document. */
function reportScrolling(token: string): void {
  const mark = '__quorvel'
  const send = (kind: string) => {
    try {
      const height = Math.max(document.documentElement.scrollHeight, document.body?.scrollHeight ?? 0)
      reportToApplication({ [mark]: mark, token, kind, y: scrollY || 0, height })
    } catch {
      // The surrounding page was closed, so nobody receives the message.
    }
  }

  let isWaiting = false
  const reportScroll = () => {
    send('scroll')
    if (isWaiting) return
    isWaiting = true
    // Reports the final position after several scroll events in the same frame.
    requestAnimationFrame(() => {
      isWaiting = false
      send('scroll')
    })
  }

  let endHold = () => {}
  /**
   * Keeps the scroll position while images and scripts still change the document's height. Stops as soon as the user
   * scrolls or follows a link.
   */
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
    // The capture phase is used, so that this runs before the script that scrolls to the link's target.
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
