import type { PreviewSource } from './preview-source.ts'

export interface AttachmentPreviewModalProps {
  source: PreviewSource
  open: boolean
  onClose: () => void
  onExitComplete: () => void
}

export const AttachmentPreviewModal = (_props: AttachmentPreviewModalProps) => null
