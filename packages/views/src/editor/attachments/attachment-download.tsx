import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { createContext, use, useMemo, type ReactNode } from 'react'
import { openExternal } from '../../platform/open-external.ts'
import { matchAttachmentByURL } from './attachment-url.ts'
import { absolutizeMediaURL } from './media-addresses.ts'

export interface AttachmentDownloadResolver {
  /** Returns the file with this URL, if it belongs to the surrounding text. */
  resolveAttachment: (address: string) => FileAttachment | undefined
  /** Opens a URL that doesn't belong to a known file. */
  openByUrl: (address: string) => void
}

const openByUrl = (address: string) => openExternal(absolutizeMediaURL(address))

const AttachmentDownloadContext = createContext<AttachmentDownloadResolver>({
  resolveAttachment: () => undefined,
  openByUrl,
})

interface AttachmentDownloadProviderProps {
  attachments: readonly FileAttachment[]
  children: ReactNode
}

/** Provides a text's files to all components inside it that show, open or download them. */
export function AttachmentDownloadProvider({ attachments, children }: AttachmentDownloadProviderProps) {
  const resolver = useMemo(
    () => ({ resolveAttachment: (address: string) => matchAttachmentByURL(address, attachments), openByUrl }),
    [attachments],
  )
  return <AttachmentDownloadContext value={resolver}>{children}</AttachmentDownloadContext>
}

export const useAttachmentDownloadResolver = (): AttachmentDownloadResolver => use(AttachmentDownloadContext)
