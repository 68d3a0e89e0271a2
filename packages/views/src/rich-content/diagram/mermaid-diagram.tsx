/*
 * Draws a chart and shows it in a sandboxed frame inside a scrollable box, with zoom controls and
 * a full-screen viewer. A change of the chart or the theme starts a drawing, whose SVG becomes a
 * RenderedDiagram with everything that the inline frame, the viewer and the export need. Errors go
 * up to the surrounding block, which displays them. Sizes are cached by chart, so that a later
 * placeholder can reserve the right height.
 */
import { recordOf } from '@quorvel/core/lib/is-record.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useThemeVersion } from '../../appearance/use-theme-version.ts'
import { useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState, type RefObject } from 'react'
import { useDragToScroll } from '../../attachments/zoom/use-drag-to-scroll.ts'
import { useInlineZoom } from '../../attachments/zoom/use-inline-zoom.ts'
import { DynamicBlockSkeleton } from '../blocks/dynamic-block-skeleton.tsx'
import { buildSandboxedMermaidDocument, buildViewerMermaidDocument } from './diagram-documents.ts'
import {
  DIAGRAM_PADDING_Y_PX,
  FALLBACK_LAYOUT,
  getMermaidLayout,
  MERMAID_PREVIEW_MAX_HEIGHT_PX,
  previewHeightOf,
  readCachedLayout,
  writeCachedLayout,
  type DiagramLayout,
} from './diagram-layout.ts'
import { getExportStyle, getMermaidThemeVariables } from './diagram-theme.ts'
import { MermaidViewer } from './mermaid-viewer.tsx'
import { MermaidZoomControls } from './mermaid-zoom-controls.tsx'
import { findDrawnDiagram, renderDiagram } from './render-diagram.ts'
import { useHorizontalOverflow } from '../use-horizontal-overflow.ts'

/** The parts that a diagram provides to the frame around it. */
export interface DiagramFrame {
  viewerOpen: boolean
  onViewerOpenChange: (open: boolean) => void
  onErrorChange: (message: string | undefined) => void
  /** Gets the focus when the full-screen viewer closes. */
  finalFocusRef: RefObject<HTMLButtonElement | null>
}

/** The result of rendering a diagram. */
export interface RenderedDiagram {
  /**
   * The source of this drawing. It can be older than the chart property while a new one is being
   * drawn.
   */
  chart: string
  svg: string
  /**
   * Here the SVG fills its frame, so zooming resizes the frame. In the viewer's document it has a
   * fixed size in pixels.
   */
  inlineDocument: string
  viewerDocument: string
  layout: DiagramLayout
  exportBackground: string
  exportFontFamily: string
}

const DEFAULT_HEIGHT_PX = 280

function describe(chart: string, svg: string, host: HTMLElement | null): RenderedDiagram {
  const measured = getMermaidLayout(svg)
  // Stores only a measured size. Without a usable view box nothing is written, so the fallback of
  // 640 × 360 never gets into the cache.
  writeCachedLayout(chart, measured)
  const layout = measured ?? FALLBACK_LAYOUT
  const { background, fontFamily } = getExportStyle(host)
  return {
    chart,
    svg,
    inlineDocument: buildSandboxedMermaidDocument(svg, host),
    viewerDocument: buildViewerMermaidDocument(svg, host, layout),
    layout,
    exportBackground: background,
    exportFontFamily: fontFamily,
  }
}

/** A diagram inside a text. The previous one stays visible until a changed source has been rendered. */
export function MermaidDiagram({ chart, frame }: { chart: string; frame: DiagramFrame }) {
  const { t } = useT('editor')
  // React's ids can contain characters such as colons. They are removed because this id becomes a
  // prefix of the ids in the SVG.
  const id = `mermaid-${useId().replaceAll(/[^\w-]/g, '')}`
  const themeVersion = useThemeVersion()
  const container = useRef<HTMLDivElement>(null)
  const scrollBox = useRef<HTMLDivElement>(null)
  const [rendered, setRendered] = useState<RenderedDiagram>()
  const [error, setError] = useState<string>()

  // The parameters are unused because an effect event reads the latest values itself. They let the
  // effect below name what triggers a new drawing.
  const draw = useEffectEvent((_chart: string, _id: string, _themeVersion: number) => {
    let isSuperseded = false
    // Every branch of the output attaches this ref, so the theme's colours can be read even while
    // there is a placeholder or an error.
    const host = container.current
    const theme = getMermaidThemeVariables(host)
    setError(undefined)
    const found = findDrawnDiagram(chart, theme)
    // A diagram that is already drawn is set within the layout effect, so it appears in the first
    // paint without a placeholder.
    if (found !== undefined) setRendered(describe(chart, found, host))
    else
      renderDiagram(id, chart, theme).then(
        (svg) => {
          // A slow drawing of an earlier chart may finish after a newer one has started, and must
          // not replace it.
          if (!isSuperseded) setRendered(describe(chart, svg, host))
        },
        (failure: unknown) => {
          if (isSuperseded) return
          // Drops the previous diagram, which no longer matches the source. The next attempt
          // therefore starts with the placeholder.
          setRendered(undefined)
          // Not checked with `instanceof`, because Mermaid runs in a frame, which has its own `Error`.
          const { message } = recordOf(failure)
          setError(typeof message === 'string' ? message : 'Failed to render Mermaid diagram')
        },
      )
    return () => {
      isSuperseded = true
    }
  })
  useLayoutEffect(() => draw(chart, id, themeVersion), [chart, id, themeVersion])

  const reportError = useEffectEvent(frame.onErrorChange)
  // As a layout effect, this updates the surrounding block before the browser paints, so the empty
  // container below isn't seen without its message.
  useLayoutEffect(() => reportError(error), [error])

  const zoom = useInlineZoom({
    content: rendered?.layout,
    maxHeight: MERMAID_PREVIEW_MAX_HEIGHT_PX,
    scrollRef: scrollBox,
  })
  const { fitted, size } = zoom
  useEffect(() => {
    // Don't store the size of a diagram that is hidden or hasn't been measured yet.
    if (!rendered || !fitted || !scrollBox.current?.offsetWidth) return
    // Uses the chart of the drawing, not the property. Otherwise the height of the old diagram
    // would be stored for a new source that is still being drawn.
    writeCachedLayout(rendered.chart, { ...rendered.layout, previewHeight: size.height })
  }, [rendered, fitted, size.height])

  // The text changes with the width and with the document, since either can change whether the
  // diagram overflows.
  const overflow = useHorizontalOverflow(scrollBox, `${size.width} ${rendered?.inlineDocument}`)
  const drag = useDragToScroll({ onTap: () => frame.onViewerOpenChange(true) })

  // The block shows the message. The empty element remains so that the next drawing can read the
  // theme from it.
  if (error !== undefined) return <div ref={container} />
  if (!rendered) {
    const expected = readCachedLayout(chart)
    // Reserves the final height so that the text below doesn't jump. A cached height of 900
    // without a preview height is limited to 440 and gives 472 with the padding, a preview height
    // of 200 gives 232, and an unknown chart gets 280.
    const minHeight = expected ? previewHeightOf(expected) + DIAGRAM_PADDING_Y_PX : DEFAULT_HEIGHT_PX
    return (
      <div
        ref={container}
        role="img"
        aria-label={t(($) => $.mermaid.diagram_label)}
        className="relative"
        style={{ minHeight }}
      >
        <div className="absolute inset-0">
          <DynamicBlockSkeleton />
        </div>
      </div>
    )
  }
  // The padding of 16 pixels above and below adds up to the 32 that the placeholder reserves. The
  // frame ignores the pointer, so that taps and drags reach the scroll box around it.
  return (
    <div
      ref={container}
      role="group"
      aria-label={t(($) => $.mermaid.diagram_label)}
      data-overflow-start={overflow.start ? '' : undefined}
      data-overflow-end={overflow.end ? '' : undefined}
      className="group/diagram relative px-4"
      style={{ paddingBlock: DIAGRAM_PADDING_Y_PX / 2 }}
    >
      {/* Keyboard users can open the viewer with the full-screen button. */}
      <div
        ref={scrollBox}
        {...drag}
        data-clickable=""
        className="cursor-zoom-in overflow-auto [scrollbar-width:none] [--fade-end:0px] [--fade-start:0px] [mask-image:linear-gradient(to_right,transparent,#000_var(--fade-start),#000_calc(100%-var(--fade-end)),transparent)] group-data-overflow-end/diagram:[--fade-end:2rem] group-data-overflow-start/diagram:[--fade-start:2rem]"
        style={{ maxHeight: MERMAID_PREVIEW_MAX_HEIGHT_PX }}
      >
        <iframe
          sandbox=""
          srcDoc={rendered.inlineDocument}
          title={t(($) => $.mermaid.diagram_label)}
          tabIndex={-1}
          className="pointer-events-none mx-auto block max-w-none border-0"
          style={size}
        />
      </div>
      <MermaidZoomControls zoom={zoom} />
      <MermaidViewer
        open={frame.viewerOpen}
        onOpenChange={frame.onViewerOpenChange}
        finalFocusRef={frame.finalFocusRef}
        chart={chart}
        svg={rendered.svg}
        viewerDocument={rendered.viewerDocument}
        layout={rendered.layout}
        exportBackground={rendered.exportBackground}
        exportFontFamily={rendered.exportFontFamily}
      />
    </div>
  )
}
