import { useT } from '@quorvel/core/lib/use-t.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { Minus, Plus, Scan } from 'lucide-react'
import type { InlineZoomState } from '../../attachments/zoom/use-inline-zoom.ts'

export function MermaidZoomControls({ zoom }: { zoom: InlineZoomState }) {
  const { t } = useT('editor')
  return (
    <div className="absolute right-2 bottom-2 flex items-center rounded-button-sm border border-surface-border bg-surface p-0.5 transition-opacity duration-150 group-focus-within/diagram:opacity-100 group-hover/diagram:opacity-100 [@media(hover:hover)]:opacity-0">
      <IconButton size="icon-xs" label={t(($) => $.canvas.zoom_out)} disabled={!zoom.canZoomOut} onClick={zoom.zoomOut}>
        <Minus size={14} />
      </IconButton>
      <span className="w-10 text-center text-caption tabular-nums select-none">{zoom.zoomPercent}%</span>
      <IconButton size="icon-xs" label={t(($) => $.canvas.zoom_in)} disabled={!zoom.canZoomIn} onClick={zoom.zoomIn}>
        <Plus size={14} />
      </IconButton>
      <IconButton size="icon-xs" label={t(($) => $.canvas.zoom_fit)} disabled={zoom.fitted} onClick={zoom.fit}>
        <Scan size={14} />
      </IconButton>
    </div>
  )
}
