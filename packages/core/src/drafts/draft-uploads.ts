import { isRecord } from '../lib/is-record.ts'
import type { FileAttachment } from '../types/comment.ts'

/** A file of a draft, kept with it from the moment its upload begins. */
export type DraftUpload = {
  /** Unique within the draft. */
  clientUploadId: string
  filename: string
  /** In bytes. */
  size: number
  contentType?: string
} & (
  | { status: 'uploading' }
  | { status: 'uploaded'; attachment: FileAttachment }
  /** With what went wrong, in words. */
  | { status: 'failed'; error: string }
)

const attachmentsOf = new WeakMap<readonly DraftUpload[], FileAttachment[]>()

/** The files that can be sent. The same list for as long as the uploads are the same. */
export function uploadedAttachments(uploads: readonly DraftUpload[]): FileAttachment[] {
  const known = attachmentsOf.get(uploads)
  if (known) return known
  const attachments = uploads.flatMap((upload) => (upload.status === 'uploaded' ? [upload.attachment] : []))
  attachmentsOf.set(uploads, attachments)
  return attachments
}

export const hasUploadingDraft = (uploads: readonly DraftUpload[]): boolean =>
  uploads.some(({ status }) => status === 'uploading')

/** Addresses to download from are signed and end soon: they are asked for anew, and never stored. */
export function attachmentToDraftUpload(attachment: FileAttachment): DraftUpload {
  const { id, url, filename, size_bytes = 0, content_type } = attachment
  return {
    clientUploadId: id || url,
    status: 'uploaded',
    filename,
    size: size_bytes,
    ...(content_type && { contentType: content_type }),
    attachment: { ...attachment, download_url: '', attachment_download_url: '' },
  }
}

const isAttachment = (value: unknown): value is FileAttachment =>
  isRecord(value) && ['id', 'filename', 'url'].every((field) => typeof value[field] === 'string')

/**
 * The uploads of a stored draft. One that was running when the page went can't be taken up again, but those that run in this page
 * (`held`) go on.
 */
export function normalizeStoredUploads(stored: unknown, held: readonly DraftUpload[] = []): DraftUpload[] {
  const uploads = (Array.isArray(stored) ? stored : []).flatMap((item: unknown): DraftUpload[] => {
    if (isRecord(item) && typeof item['clientUploadId'] === 'string' && typeof item['status'] === 'string') {
      const isUsable = item['status'] === 'uploaded' ? isAttachment(item['attachment']) : item['status'] !== 'uploading'
      return isUsable ? [item as DraftUpload] : []
    }
    // Once only the bare attachments were kept.
    return isAttachment(item) ? [attachmentToDraftUpload(item)] : []
  })
  const known = new Set(uploads.map(({ clientUploadId }) => clientUploadId))
  const running = held.filter(({ status, clientUploadId }) => status === 'uploading' && !known.has(clientUploadId))
  return [...uploads, ...running]
}
