/*
 * Links the HTML frame to the tab's stored scroll entry, using a hash of the text as both storage
 * key and message token. `buildSrcDoc` appends the reporting script, `iframeRef` listens to its
 * messages, and the adapter reads the newest report through `capture`. In the other direction, a
 * "ready" message or the frame's load event sends the saved position back. Without an adapter that
 * accepts external sources, no script is added and no messages are exchanged.
 */
import { useCallback, useEffect, useMemo, useRef } from 'react'
import { listenToFrame, sendToFrame } from '../../rich-content/blocks/frame-messages.ts'
import { withFragmentNavShim } from '../../rich-content/blocks/fragment-nav-shim.ts'
import { hashSource } from '../../rich-content/blocks/hash-source.ts'
import { useRestoredScrollEntry, useScrollRestorationAdapter } from '../../platform/scroll-restoration.tsx'
import { buildScrollBridge, readScrollMessage, requestSync, restoreScroll, type ScrollReport } from './scroll-bridge.ts'

const HTML_IFRAME_SCROLL_KEY = 'html-preview-frame'
const START: ScrollReport = { y: 0, height: 0 }

/**
 * Saves and restores the scroll position of an HTML document in a tab. The page can't access the content of its frame,
 * so the document reports its position in messages.
 */
export function useHtmlPreviewScrollRestore(text: string) {
  const adapter = useScrollRestorationAdapter()
  const isActive = adapter?.registerExternalSource !== undefined
  const contentKey = useMemo(() => hashSource(text), [text])
  const saved = useRestoredScrollEntry(HTML_IFRAME_SCROLL_KEY)
  // A position saved for a different text counts as 0, which `restore` skips.
  const target = saved?.contentKey === contentKey ? saved.top : 0

  const frame = useRef<HTMLIFrameElement | null>(null)
  /** The last reported position, with the key of the document to which it belongs. */
  const last = useRef({ contentKey, report: START })
  // The document reports "ready" several times while loading. This key limits restoring to once
  // per text, so that a later report doesn't pull the user back.
  const restored = useRef<string>(undefined)

  const restore = useCallback(() => {
    if (!isActive || target <= 0 || restored.current === contentKey) return
    restored.current = contentKey
    sendToFrame(frame.current?.contentWindow, restoreScroll(contentKey, target))
  }, [isActive, target, contentKey])

  useEffect(() => {
    adapter?.registerExternalSource?.(HTML_IFRAME_SCROLL_KEY, {
      capture: () => {
        // After the text changes, the ref still holds the old document's report until the new one
        // sends a message.
        const { y, height } = last.current.contentKey === contentKey ? last.current.report : START
        return { top: y, height, contentKey }
      },
    })
    return () => adapter?.registerExternalSource?.(HTML_IFRAME_SCROLL_KEY, null)
  }, [adapter, contentKey])

  const iframeRef = useCallback(
    (element: HTMLIFrameElement | null) => {
      frame.current = element
      if (!element || !isActive) return undefined
      // The document may have sent "ready" before this listener existed, so it is asked to send it
      // again.
      sendToFrame(element.contentWindow, requestSync(contentKey))
      const read = (data: unknown) => readScrollMessage(data, contentKey)
      const stop = listenToFrame(
        () => element.contentWindow,
        read,
        ({ kind, y, height }) => {
          last.current = { contentKey, report: { y, height } }
          if (kind === 'ready') restore()
        },
      )
      return () => {
        frame.current = null
        stop()
      }
    },
    [isActive, contentKey, restore],
  )
  return {
    contentKey,
    isActive,
    buildSrcDoc: (html: string) => withFragmentNavShim(html) + (isActive ? buildScrollBridge(contentKey) : ''),
    iframeRef,
    onLoad: () => {
      if (isActive) sendToFrame(frame.current?.contentWindow, requestSync(contentKey))
      restore()
    },
  }
}
