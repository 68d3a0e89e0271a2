import { useEffect, useEffectEvent, useMemo, useRef, useState, type RefCallback } from 'react'
import { listenToFrame, sendToFrame } from '../../rich-content/blocks/frame-messages.ts'
import { splitHtmlPreviewAddress } from './html-preview-address.ts'
import {
  moveToFragment,
  readHtmlPreviewLocationMessage,
  withLocationBridge,
  type HtmlPreviewLocationMessage,
} from './location-bridge.ts'

export interface HtmlPreviewLocation {
  /** The document's query and fragment. Empty if it has neither. */
  address: string
  /** Changes with each reload. Use it as the `key` of the frame. */
  frameKey: number
  /** Adds a script to the document's HTML that sets the current query and fragment. */
  withAddress: (html: string) => string
  frameRef: RefCallback<HTMLIFrameElement>
  navigate: (address: string) => void
  reload: () => void
}

/**
 * Stores the query and fragment of an HTML preview. They are reset when `scope` changes, for example for another file.
 */
export function useHtmlPreviewLocation(initialAddress = '', scope: unknown = ''): HtmlPreviewLocation {
  const frame = useRef<HTMLIFrameElement>(null)
  const start = { scope, loaded: initialAddress, address: initialAddress }
  const [held, setState] = useState({ ...start, key: 0 })
  const state = Object.is(held.scope, scope) ? held : { ...start, key: held.key + 1 }
  if (state !== held) setState(state)

  const { address, loaded, key } = state
  const loadAt = (next: string) => setState((last) => ({ ...last, loaded: next, address: next, key: last.key + 1 }))
  const navigate = (next: string) => {
    const [from, to] = [splitHtmlPreviewAddress(address), splitHtmlPreviewAddress(next)]
    const frameWindow = frame.current?.contentWindow
    // The document scrolls to the fragment without a reload and then reports its new URL.
    if (frameWindow && to.fragment && from.query === to.query) sendToFrame(frameWindow, moveToFragment(to.fragment))
    else loadAt(next)
  }

  const receive = useEffectEvent(({ type, value }: HtmlPreviewLocationMessage) => {
    if (type === 'location') setState((last) => ({ ...last, address: value }))
    // Only navigates after a user action, so that a document can't reload itself endlessly.
    else if (navigator.userActivation?.isActive ?? true) loadAt(value)
  })
  useEffect(() => listenToFrame(() => frame.current?.contentWindow, readHtmlPreviewLocationMessage, receive), [])

  const stable = useMemo(
    () => ({
      withAddress: (html: string) => withLocationBridge(html, loaded),
      frameRef: (element: HTMLIFrameElement | null) => {
        frame.current = element
      },
    }),
    [loaded],
  )
  return { address, frameKey: key, ...stable, navigate, reload: () => loadAt(address) }
}
