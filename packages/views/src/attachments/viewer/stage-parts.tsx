import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { useColourMode } from '@quorvel/ui/colour-mode.tsx'
import { Download } from 'lucide-react'
import { createContext, createElement, use, type MouseEvent, type ReactNode } from 'react'
import { fileIcon } from '../../editor/attachments/file-icon.tsx'
import type { PreviewState } from './preview-state.ts'

/** Data and functions that the views for all file types need. */
export interface PreviewStage {
  state: PreviewState
  download: () => void
  isDownloading: boolean
  /** Closes the viewer. Undefined if the viewer is a separate page. */
  close?: (() => void) | undefined
}

export const PreviewStageContext = createContext<PreviewStage | null>(null)

export function usePreviewStage(): PreviewStage {
  const stage = use(PreviewStageContext)
  if (!stage) throw new Error('The stages of the viewer need a PreviewStageContext around them')
  return stage
}

/** Returns a click handler that closes the viewer when its background is clicked, but not its content. */
export function useCloseOnGround() {
  const { close } = usePreviewStage()
  return (event: MouseEvent) => {
    if (event.target === event.currentTarget) close?.()
  }
}

export function PreviewLoading() {
  const { t } = useT('editor')
  return (
    <div className="flex size-full items-center justify-center gap-2 text-muted-foreground" role="status">
      <Spinner />
      {t(($) => $.attachment.preview_loading)}
    </div>
  )
}

/** Shown instead of a file that can't be displayed, with a button that downloads it. */
export function UnsupportedFallback({ message }: { message: string }) {
  const { t } = useT('editor')
  const { state, download, isDownloading } = usePreviewStage()
  const onGroundClick = useCloseOnGround()
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- Escape does the same
    <div className="flex size-full flex-col items-center justify-center gap-4 p-6 text-center" onClick={onGroundClick}>
      {createElement(fileIcon(state.contentType, state.filename), {
        size: 48,
        strokeWidth: 1.25,
        className: 'text-muted-foreground',
      })}
      <p className="max-w-80 text-pretty text-muted-foreground">{message}</p>
      <Button variant="outline" disabled={isDownloading} aria-busy={isDownloading || undefined} onClick={download}>
        {isDownloading ? <Spinner /> : <Download size={16} />}
        {t(($) => $.image.download)}
      </Button>
    </div>
  )
}

interface DocumentSheetProps {
  width: 'prose' | 'code'
  children: ReactNode
}

/**
 * A page with a document's text. It uses the application's colour mode, although the viewer around it is always dark.
 */
export function DocumentSheet({ width, children }: DocumentSheetProps) {
  const { resolvedMode } = useColourMode()
  const onGroundClick = useCloseOnGround()
  return (
    // oxlint-disable-next-line jsx-a11y/click-events-have-key-events, jsx-a11y/no-static-element-interactions -- Escape does the same
    <div className="size-full overflow-auto px-4 pb-8" onClick={onGroundClick}>
      <div
        className={cn(
          `theme-${resolvedMode}`,
          'mx-auto min-h-full rounded-lg bg-page-canvas text-foreground',
          width === 'prose' ? 'max-w-200 px-6 py-8 sm:px-12 sm:py-10' : 'max-w-300 p-4 sm:p-6',
        )}
      >
        {children}
      </div>
    </div>
  )
}
