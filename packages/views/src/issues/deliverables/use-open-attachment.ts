import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { ReactNode } from 'react'
import { usePreviewSequence } from '../../attachments/viewer/preview-sequence-context.ts'
import { useAttachmentPreview } from '../../attachments/viewer/use-attachment-preview.tsx'
import { useDownloadAttachment } from '../../editor/attachments/use-download-attachment.ts'

/** Opens a file among the other files of the page if it is one of them, else by itself. What can't be shown is downloaded. */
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
