import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import type { ReactNode } from 'react'

export interface AttachmentLinkOpener {
  /** The attachment that a link leads to, if it is one of this server's. */
  resolve: (address: string) => string | undefined
  /** False when the link leads elsewhere; the caller then opens it. */
  open: (address: string) => boolean
  /** To be drawn by the caller. */
  modal: ReactNode
}

const opener: AttachmentLinkOpener = { resolve: () => undefined, open: () => false, modal: null }

// placeholder: links to files open in a preview
export const useOpenAttachmentLink = (_attachments?: readonly FileAttachment[]): AttachmentLinkOpener => opener
