import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { RotateCw, X } from 'lucide-react'
import { useEffect, useRef, type ReactNode } from 'react'
import { useImmersiveMode } from '../../../platform/immersive-mode.ts'

interface HtmlPreviewSurfaceProps {
  /** Whether the preview fills the window. */
  open: boolean
  /** The height inside the text, in pixels. */
  inlineHeight: number
  onOpenChange: (open: boolean) => void
  onReload: () => void
  title: string
  children: ReactNode
}

/**
 * Shows a frame inside the text or full-screen. Moving a frame in the DOM would reload it, so its element stays in
 * place and becomes a modal dialog, which browsers show above the page.
 */
export function HtmlPreviewSurface({
  open,
  inlineHeight,
  onOpenChange,
  onReload,
  title,
  children,
}: HtmlPreviewSurfaceProps) {
  const { t } = useT('editor')
  const { t: tKit } = useT('ui')
  const surface = useRef<HTMLDialogElement>(null)
  useImmersiveMode(open)
  useEffect(() => {
    const dialog = surface.current!
    if (!open) return undefined
    dialog.showModal()
    return () => dialog.close()
  }, [open])
  return (
    <div style={{ height: inlineHeight }} className="relative overflow-hidden">
      <dialog
        ref={surface}
        aria-label={title}
        onCancel={(event) => {
          event.preventDefault()
          onOpenChange(false)
        }}
        onKeyDown={(event) => {
          // Prevents Escape from also closing a surrounding dialog or leaving the editor.
          if (open) event.stopPropagation()
        }}
        className={cn(
          'm-0 flex flex-col border-0 p-0 text-inherit',
          open
            ? 'fixed inset-0 size-full max-h-none max-w-none bg-page-canvas'
            : 'static w-full max-w-none bg-transparent',
        )}
      >
        {open && (
          <div className="flex h-12 flex-none items-center gap-2 border-b border-border px-4 [-webkit-app-region:no-drag]">
            <h2 className="min-w-0 flex-1 truncate text-title-sm">{title}</h2>
            <Button variant="ghost" size="sm" onClick={onReload}>
              <RotateCw size={14} />
              {t(($) => $.attachment.reload)}
            </Button>
            <Button variant="ghost" size="sm" onClick={() => onOpenChange(false)}>
              <X size={14} />
              {tKit(($) => $.kit.close)}
            </Button>
          </div>
        )}
        <div className={cn(open && 'min-h-0 flex-1')}>{children}</div>
      </dialog>
    </div>
  )
}
