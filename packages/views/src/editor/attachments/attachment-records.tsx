import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { createContext, use, type ReactNode } from 'react'

const AttachmentRecords = createContext<readonly FileAttachment[]>([])

interface AttachmentDownloadProviderProps {
  attachments: readonly FileAttachment[]
  children: ReactNode
}

/** Makes a text's files known to all that shows, opens or downloads them within it. */
export function AttachmentDownloadProvider({ attachments, children }: AttachmentDownloadProviderProps) {
  return <AttachmentRecords value={attachments}>{children}</AttachmentRecords>
}

export const useAttachmentRecords = (): readonly FileAttachment[] => use(AttachmentRecords)
