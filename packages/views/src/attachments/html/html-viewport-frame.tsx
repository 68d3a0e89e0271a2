import { useT } from '@quorvel/core/lib/use-t.ts'
import { useEffect, useLayoutEffect, useState, type ReactNode } from 'react'
import { listenToFrame, sendToFrame } from '../../rich-content/blocks/frame-messages.ts'
import type { PixelSize } from '../zoom/zoom-transform.ts'
import {
  fitViewport,
  MEASURE_WIDTH,
  nextFitAttempt,
  readHtmlPreviewWidthMessage,
  VIEWPORT_WIDTHS,
  type FitAttempt,
  type HtmlViewport,
} from './viewport-width.ts'

/** Returns an element's layout size, or undefined until it has been measured. */
function useLayoutSize(element: HTMLElement | null): PixelSize | undefined {
  const [size, setSize] = useState<PixelSize>()
  useLayoutEffect(() => {
    if (!element) return undefined
    const measure = () => {
      const { offsetWidth: width, offsetHeight: height } = element
      setSize((last) => (last?.width === width && last.height === height ? last : { width, height }))
    }
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [element])
  return size
}

/**
 * Returns the width that a document needs if it is wider than the available space. Returns undefined if the document
 * fits.
 */
function useFitWidth(area: HTMLElement | null, active: boolean, stage: number | undefined): number | undefined {
  const [{ attempt, isFor }, setState] = useState<{ attempt?: FitAttempt | undefined; isFor: boolean }>({
    isFor: active,
  })
  if (isFor !== active) setState({ isFor: active })
  useEffect(() => {
    if (!area || !active || !stage) return undefined
    const frameWindow = () => area.querySelector('iframe')?.contentWindow
    const stop = listenToFrame(frameWindow, readHtmlPreviewWidthMessage, (report) =>
      setState((last) => ({ ...last, attempt: nextFitAttempt(last.attempt, report, stage) })),
    )
    sendToFrame(frameWindow(), MEASURE_WIDTH)
    return stop
  }, [area, active, stage])
  const holds = active && attempt && !attempt.failed && attempt.stage === stage && attempt.width > attempt.stage
  return holds ? attempt.width : undefined
}

interface HtmlViewportFrameProps {
  viewport: HtmlViewport
  /** The frame with the document. The document must include `withWidthBridge`. */
  children: ReactNode
}

/**
 * Renders a page either at the available width or at the width of a device. If the page is wider than the available
 * space, it is scaled down.
 */
export function HtmlViewportFrame({ viewport, children }: HtmlViewportFrameProps) {
  const { t } = useT('editor')
  const [area, setArea] = useState<HTMLElement | null>(null)
  const size = useLayoutSize(area)
  const fitWidth = useFitWidth(area, viewport === 'fill', size?.width || undefined)
  const width = viewport === 'fill' ? fitWidth : VIEWPORT_WIDTHS[viewport]
  const fit = width && size?.width ? fitViewport(size, width) : undefined
  const percent = Math.round((fit?.scale ?? 1) * 100)
  return (
    <div className="flex size-full flex-col">
      <div ref={setArea} className="min-h-0 flex-1 overflow-hidden">
        {/* The elements are the same for all widths, because a frame reloads its document when it is moved in the
            DOM. */}
        <div className="mx-auto h-full" style={{ width: fit ? fit.width * fit.scale : '100%' }}>
          <div
            className="origin-top-left"
            style={{
              width: fit?.width ?? width ?? '100%',
              height: fit?.height ?? '100%',
              transform: fit && fit.scale < 1 ? `scale(${fit.scale})` : undefined,
            }}
          >
            {children}
          </div>
        </div>
      </div>
      {width && (
        <p className="flex-none py-1.5 text-center text-caption text-muted-foreground tabular-nums">
          {fit ? `${fit.width} × ${fit.height}` : width}
          {percent < 100 && ` · ${t(($) => $.attachment.viewport_scale, { percent })}`}
        </p>
      )}
    </div>
  )
}
