import { canOpenPreview, getPreviewKind, type PreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { lazyComponent } from '@quorvel/core/lib/lazy-component.tsx'
import { lazyDialog } from '@quorvel/ui/lib/lazy-dialog.ts'
import { useCallback, useState, type ReactNode } from 'react'
import type { AttachmentPreviewModalProps } from './attachment-preview-modal.tsx'
import type { PreviewSource } from './preview-source.ts'

/** The attachment viewer. It is loaded on first use, because it includes the code for all file types. */
export const LazyAttachmentPreviewModal = lazyDialog<AttachmentPreviewModalProps>(async () => ({
  default: (await import('./attachment-preview-modal.tsx')).AttachmentPreviewModal,
}))

export const LazyPreviewImagePrefetch = lazyComponent<{ source: PreviewSource }>(async () => ({
  default: (await import('./image-stage.tsx')).PreviewImagePrefetch,
}))

const kindOfSource = (source: PreviewSource): PreviewKind | undefined =>
  source.kind === 'full'
    ? getPreviewKind(source.attachment.content_type ?? '', source.attachment.filename)
    : (source.forceKind ?? getPreviewKind('', source.filename))

export interface AttachmentPreview {
  open: (source: PreviewSource) => void
  /** Opens a file. Returns false if the viewer doesn't support its type. */
  tryOpen: (source: PreviewSource) => boolean
  /** The viewer's dialog. The caller must render it. */
  modal: ReactNode
}

/** An attachment viewer that shows one file at a time. */
export function useAttachmentPreview(): AttachmentPreview {
  const [source, setSource] = useState<PreviewSource>()
  const [isOpen, setOpen] = useState(false)
  const open = useCallback((next: PreviewSource) => {
    setSource(next)
    setOpen(true)
  }, [])
  const tryOpen = useCallback(
    (next: PreviewSource) => {
      if (!canOpenPreview(kindOfSource(next), next.kind === 'full')) return false
      open(next)
      return true
    },
    [open],
  )
  const modal = source && (
    <LazyAttachmentPreviewModal
      source={source}
      open={isOpen}
      onClose={() => setOpen(false)}
      // The source is kept during the closing animation, so that the file stays visible.
      onExitComplete={() => setSource(undefined)}
    />
  )
  return { open, tryOpen, modal }
}
