import { cn } from '@quorvel/core/lib/cn.ts'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { CodeBlockIframe } from '../code-block-iframe.tsx'
import { DYNAMIC_BLOCK_COLLAPSE_AT_PX } from '../collapsible-body.tsx'
import type { DynamicBlockError } from '../dynamic-block-props.ts'
import { DynamicBlockSkeleton } from '../dynamic-block-skeleton.tsx'
import { listenToFrame, sendToFrame } from '../frame-messages.ts'
import { MEASURE_HTML_BLOCK, readHtmlBlockMessage } from './html-block-bridge.ts'
import {
  INITIAL_HTML_BLOCK_HEIGHT,
  nextHtmlBlockHeight,
  readCachedHeight,
  writeCachedHeight,
} from './html-block-height.ts'
import { HtmlPreviewSurface } from './html-preview-surface.tsx'

const PLACEHOLDER_HEIGHT_PX = 120
/** The height of a page that doesn't report one. */
const UNMEASURED_HEIGHT_PX = 400
const BRIDGE_TIMEOUT_MS = 2000
const MIN_BODY_HEIGHT_PX = 40

/** The minimum height makes an empty page visible. */
export const bodyHeightPx = (contentHeight: number): number => Math.max(MIN_BODY_HEIGHT_PX, contentHeight)

/** Returns the height to reserve until the page has reported its own. */
export const expectedBodyHeight = (html: string): number =>
  bodyHeightPx(readCachedHeight(html) ?? PLACEHOLDER_HEIGHT_PX)

export interface HtmlBlockBodyProps {
  html: string
  /** Undefined until the document is ready. */
  srcDoc: string | undefined
  title: string
  /** Whether the preview is selected and has no error. */
  active: boolean
  fullscreen: boolean
  collapsed: boolean
  reloadKey: number
  onReload: () => void
  onFullscreenChange: (open: boolean) => void
  onBodyHeightChange: (height: number) => void
  onError: (error: DynamicBlockError) => void
}

const initialState = (html: string, of: string) => ({
  /** The document and reload count for which the other fields are valid. */
  of,
  height: INITIAL_HTML_BLOCK_HEIGHT,
  cached: readCachedHeight(html),
  hasLoaded: false,
  hasTimedOut: false,
})

/** The page of an HTML block, with the height of its content. Give it a `key` for each document. */
export function HtmlBlockBody({
  html,
  srcDoc,
  title,
  active,
  fullscreen,
  collapsed,
  reloadKey,
  onReload,
  onFullscreenChange,
  onBodyHeightChange,
  onError,
}: HtmlBlockBodyProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const identity = `${reloadKey} ${srcDoc}`
  const [held, setState] = useState(() => initialState(html, identity))
  const state = held.of === identity ? held : initialState(html, identity)
  if (state !== held) setState(state)

  const isMeasured = active && !fullscreen
  const receive = useEffectEvent((message: ReturnType<typeof readHtmlBlockMessage> & {}) => {
    if (message.type === 'error') onError({ message: message.message, line: message.line || undefined })
    else if (isMeasured) {
      const isInUse = document.activeElement === frame.current
      setState((last) => ({ ...last, height: nextHtmlBlockHeight(last.height, message.height, isInUse) }))
    }
  })
  useEffect(() => listenToFrame(() => frame.current?.contentWindow, readHtmlBlockMessage, receive), [])

  const accepted = state.height.height
  useEffect(() => {
    if (!isMeasured) return undefined
    // Asks again when the frame has got its new height. The browser doesn't render frames that are out of sight, so they don't notice it
    // by themselves.
    const delay = accepted === undefined ? 0 : 100
    const timer = setTimeout(() => sendToFrame(frame.current?.contentWindow, MEASURE_HTML_BLOCK), delay)
    return () => clearTimeout(timer)
  }, [isMeasured, accepted])
  useEffect(() => {
    if (accepted) writeCachedHeight(html, accepted)
  }, [html, accepted])

  const waits = state.hasLoaded && accepted === undefined && !state.hasTimedOut
  useEffect(() => {
    if (!waits) return undefined
    const timer = setTimeout(() => setState((last) => ({ ...last, hasTimedOut: true })), BRIDGE_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [waits])

  const unmeasured = state.hasTimedOut ? UNMEASURED_HEIGHT_PX : (state.cached ?? PLACEHOLDER_HEIGHT_PX)
  const height = bodyHeightPx(accepted ?? unmeasured)
  const reportHeight = useEffectEvent(onBodyHeightChange)
  useLayoutEffect(() => reportHeight(height), [height])

  const isReady = accepted !== undefined || state.hasTimedOut
  const inlineHeight = collapsed ? Math.min(height, DYNAMIC_BLOCK_COLLAPSE_AT_PX) : height
  return (
    <HtmlPreviewSurface
      open={fullscreen}
      inlineHeight={active ? inlineHeight : 0}
      onOpenChange={onFullscreenChange}
      onReload={onReload}
      title={title}
    >
      <div className="relative" style={{ height: fullscreen ? '100%' : height }}>
        {srcDoc !== undefined && (
          <CodeBlockIframe
            key={reloadKey}
            ref={frame}
            content={srcDoc}
            title={title}
            onLoad={() => setState((last) => ({ ...last, hasLoaded: true }))}
            className={cn('block size-full border-0 bg-transparent', !isReady && !fullscreen && 'invisible')}
          />
        )}
        {!isReady && !fullscreen && (
          <div className="absolute inset-0">
            <DynamicBlockSkeleton />
          </div>
        )}
      </div>
    </HtmlPreviewSurface>
  )
}
