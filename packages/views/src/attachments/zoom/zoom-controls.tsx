/*
 * Renders the row of buttons for a zoom canvas, with the current percentage between zooming out
 * and in. It holds no state: clicks call the functions in `canvas`, and the new percentage and
 * limits arrive with the next render. The shortcuts are only displayed in the tooltips, while the
 * keys themselves are handled by `handleKeyDown` of `useZoomCanvas`.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { createShortcutChord, type ShortcutChord } from '@quorvel/core/shortcuts/shortcut-chord.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import { Expand, Minus, Plus, Scan } from 'lucide-react'
import type { ReactNode } from 'react'
import { ShortcutKeycaps } from '../../layout/keycaps/shortcut-keycaps.tsx'
import type { ZoomCanvasState } from './use-zoom-canvas.ts'

/**
 * These three must match the `keys` table in `useZoomCanvas`, or the tooltips promise keys that do
 * something else.
 */
const ZOOM_OUT_SHORTCUT = createShortcutChord('-')
const ZOOM_IN_SHORTCUT = createShortcutChord('+')
const FIT_SHORTCUT = createShortcutChord('0')

interface ZoomControlsProps {
  /**
   * Needs neither the transform nor the input handlers, so a zoom without a canvas element can
   * provide it too.
   */
  canvas: Pick<
    ZoomCanvasState,
    'zoomPercent' | 'canZoomIn' | 'canZoomOut' | 'zoomIn' | 'zoomOut' | 'fit' | 'zoomToActualSize'
  >
  disabled?: boolean
  className?: string
}

/**
 * `disabled` turns off all four buttons, while the limits affect only zooming in and out.
 */
export function ZoomControls({ canvas, disabled = false, className }: ZoomControlsProps) {
  const { t } = useT('editor')
  return (
    <TooltipProvider delay={300}>
      <div className={cn('flex items-center gap-0.5', className)}>
        <ToolbarButton
          label={t(($) => $.canvas.zoom_out)}
          shortcut={ZOOM_OUT_SHORTCUT}
          disabled={disabled || !canvas.canZoomOut}
          onClick={canvas.zoomOut}
        >
          <Minus />
        </ToolbarButton>
        <output aria-live="polite" className="w-11 text-center text-caption tabular-nums select-none">
          {canvas.zoomPercent}%
        </output>
        <ToolbarButton
          label={t(($) => $.canvas.zoom_in)}
          shortcut={ZOOM_IN_SHORTCUT}
          disabled={disabled || !canvas.canZoomIn}
          onClick={canvas.zoomIn}
        >
          <Plus />
        </ToolbarButton>
        <ToolbarButton
          label={t(($) => $.canvas.zoom_fit)}
          shortcut={FIT_SHORTCUT}
          disabled={disabled}
          onClick={canvas.fit}
        >
          <Scan />
        </ToolbarButton>
        <ToolbarButton label={t(($) => $.canvas.zoom_actual)} disabled={disabled} onClick={canvas.zoomToActualSize}>
          <Expand />
        </ToolbarButton>
      </div>
    </TooltipProvider>
  )
}

interface ToolbarButtonProps {
  onClick: () => void
  disabled: boolean
  label: string
  /**
   * Left out for the original size, which has no key in `handleKeyDown`.
   */
  shortcut?: ShortcutChord
  children: ReactNode
}

/**
 * The label is both the tooltip and the accessible name, because the button contains only an icon.
 */
function ToolbarButton({ onClick, disabled, label, shortcut, children }: ToolbarButtonProps) {
  return (
    <TooltipHint label={label} shortcut={shortcut && <ShortcutKeycaps shortcut={shortcut} decorative />} sideOffset={8}>
      <Button variant="ghost" size="icon-sm" aria-label={label} disabled={disabled} onClick={onClick}>
        {children}
      </Button>
    </TooltipHint>
  )
}
