import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { ReactNode } from 'react'
import { usePreviewSequence } from '../../attachments/viewer/preview-sequence-context.ts'
import { useAttachmentPreview } from '../../attachments/viewer/use-attachment-preview.tsx'
import { useDownloadAttachment } from '../../editor/attachments/use-download-attachment.ts'

/** Opens a file in the page's viewer if it belongs to the page, else alone. Downloads files that can't be displayed. */
export function useOpenAttachment(): { open: (attachment: FileAttachment) => void; modal: ReactNode } {
  const { openAt } = usePreviewSequence()
  const { tryOpen, modal } = useAttachmentPreview()
  const download = useDownloadAttachment()
  const open = (attachment: FileAttachment) => {
    if (openAt(attachment.id) || tryOpen({ kind: 'full', attachment })) return
    void download(attachment.id, attachment.workspace_id)
  }
  return { open, modal }
}
