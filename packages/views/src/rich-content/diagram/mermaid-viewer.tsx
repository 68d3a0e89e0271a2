import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { CopyCheckIcon } from '@quorvel/ui/components/copy-check-icon.tsx'
import { Dialog, DialogContent, DialogTitle } from '@quorvel/ui/components/dialog.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '@quorvel/ui/components/dropdown-menu.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { useCopyFeedback } from '@quorvel/ui/hooks/use-copy-feedback.ts'
import { downloadBlob } from '@quorvel/ui/lib/download-blob.ts'
import { CodeXml, Download, Image, X } from 'lucide-react'
import { useMemo, useRef, useState, type RefObject } from 'react'
import { useZoomCanvas } from '../../attachments/zoom/use-zoom-canvas.ts'
import { ZoomCanvas } from '../../attachments/zoom/zoom-canvas.tsx'
import { ZoomControls } from '../../attachments/zoom/zoom-controls.tsx'
import { CodeBlockStatic } from '../code/code-block-static.tsx'
import type { DiagramLayout } from './diagram-layout.ts'
import { buildExportSvg, diagramFilenameStem, renderSvgToPngBlob } from './export-diagram.ts'

interface ViewedDiagram {
  chart: string
  svg: string | undefined
  viewerDocument: string | undefined
  layout: DiagramLayout
  exportBackground: string
  exportFontFamily: string
}

interface MermaidViewerProps extends ViewedDiagram {
  open: boolean
  onOpenChange: (open: boolean) => void
  finalFocusRef: RefObject<HTMLElement | null>
}

/** Shows a diagram or its source full-screen. */
export function MermaidViewer({ open, onOpenChange, finalFocusRef, ...diagram }: MermaidViewerProps) {
  const { t } = useT('editor')
  const canvas = useRef<HTMLDivElement>(null)
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        showCloseButton={false}
        aria-label={t(($) => $.mermaid.viewer_title)}
        initialFocus={canvas}
        finalFocus={finalFocusRef}
        className="flex h-[min(90vh,calc(100vh-2rem))] w-[calc(100vw-2rem)] max-w-none flex-col gap-0 overflow-hidden p-0 sm:max-w-none xl:max-w-7xl"
      >
        <MermaidViewerContent {...diagram} canvasRef={canvas} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

interface MermaidViewerContentProps extends ViewedDiagram {
  canvasRef: RefObject<HTMLDivElement | null>
  onClose: () => void
}

function MermaidViewerContent({
  chart,
  svg,
  viewerDocument,
  layout,
  exportBackground,
  exportFontFamily,
  canvasRef,
  onClose,
}: MermaidViewerContentProps) {
  const { t } = useT('editor')
  const [showsSource, setShowsSource] = useState(false)
  const { copied, copy } = useCopyFeedback()
  const canvas = useZoomCanvas({ content: layout })
  const { width, height } = layout
  const standaloneSvg = useMemo(
    () => svg && buildExportSvg(svg, { background: exportBackground, fontFamily: exportFontFamily, width, height }),
    [svg, exportBackground, exportFontFamily, width, height],
  )

  const save = (content: Blob, extension: string) => downloadBlob(content, diagramFilenameStem(chart) + extension)
  const savePng = () => {
    if (!standaloneSvg) return
    renderSvgToPngBlob(standaloneSvg, layout).then(
      (png) => save(png, '.png'),
      () => {}, // Ignored, because the other formats still work.
    )
  }
  const saveSvg = () => {
    if (standaloneSvg) save(new Blob([standaloneSvg], { type: 'image/svg+xml;charset=utf-8' }), '.svg')
  }
  const saveSource = () => save(new Blob([chart], { type: 'text/vnd.mermaid;charset=utf-8' }), '.mmd')

  const sourceLabel = showsSource ? t(($) => $.mermaid.show_diagram) : t(($) => $.mermaid.show_source)
  return (
    <>
      <header className="flex h-12 flex-none items-center gap-3 border-b border-border pr-2 pl-4">
        <DialogTitle className="min-w-0 flex-1 truncate text-title-sm">{t(($) => $.mermaid.viewer_title)}</DialogTitle>
        <ZoomControls canvas={canvas} disabled={showsSource} />
        <div className="flex flex-1 items-center justify-end gap-0.5">
          <IconButton
            label={sourceLabel}
            tooltipSide="bottom"
            variant={showsSource ? 'secondary' : 'ghost'}
            onClick={() => setShowsSource(!showsSource)}
          >
            <CodeXml size={16} />
          </IconButton>
          <IconButton label={t(($) => $.mermaid.copy_source)} tooltipSide="bottom" onClick={() => void copy(chart)}>
            <CopyCheckIcon copied={copied} />
          </IconButton>
          <DropdownMenu>
            <TooltipHint label={t(($) => $.mermaid.export)} side="bottom">
              <DropdownMenuTrigger
                render={<Button variant="ghost" size="icon-sm" aria-label={t(($) => $.mermaid.export)} />}
              >
                <Download size={16} />
              </DropdownMenuTrigger>
            </TooltipHint>
            <DropdownMenuContent align="end">
              <DropdownMenuItem disabled={!standaloneSvg} onClick={savePng}>
                <Image size={16} />
                {t(($) => $.mermaid.export_png)}
              </DropdownMenuItem>
              <DropdownMenuItem disabled={!standaloneSvg} onClick={saveSvg}>
                <Image size={16} />
                {t(($) => $.mermaid.export_svg)}
              </DropdownMenuItem>
              <DropdownMenuItem onClick={saveSource}>
                <CodeXml size={16} />
                {t(($) => $.mermaid.export_source)}
              </DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
          <IconButton label={t(($) => $.mermaid.close_viewer)} tooltipSide="bottom" onClick={onClose}>
            <X size={16} />
          </IconButton>
        </div>
      </header>
      <div className="min-h-0 flex-1">
        {showsSource ? (
          <div className="written-content size-full overflow-auto p-4">
            <CodeBlockStatic language="mermaid" body={chart} />
          </div>
        ) : (
          <ZoomCanvas canvas={canvas} content={layout} label={t(($) => $.mermaid.canvas_label)} canvasRef={canvasRef}>
            {viewerDocument && (
              <iframe
                sandbox=""
                srcDoc={viewerDocument}
                title={t(($) => $.mermaid.viewer_title)}
                tabIndex={-1}
                className="pointer-events-none block border-0"
                style={{ width, height }}
              />
            )}
          </ZoomCanvas>
        )}
      </div>
    </>
  )
}
