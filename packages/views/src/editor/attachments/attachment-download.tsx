import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { createContext, use, useMemo, type ReactNode } from 'react'
import { openExternal } from '../../platform/open-external.ts'
import { matchAttachmentByURL } from './attachment-url.ts'
import { absolutizeMediaURL } from './media-addresses.ts'

export interface AttachmentDownloadResolver {
  /** The file of the surrounding text that an address names. */
  resolveAttachment: (address: string) => FileAttachment | undefined
  /** For an address that names no known file. */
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

/** Makes a text's files known to all that shows, opens or downloads them within it. */
export function AttachmentDownloadProvider({ attachments, children }: AttachmentDownloadProviderProps) {
  const resolver = useMemo(
    () => ({ resolveAttachment: (address: string) => matchAttachmentByURL(address, attachments), openByUrl }),
    [attachments],
  )
  return <AttachmentDownloadContext value={resolver}>{children}</AttachmentDownloadContext>
}

export const useAttachmentDownloadResolver = (): AttachmentDownloadResolver => use(AttachmentDownloadContext)
