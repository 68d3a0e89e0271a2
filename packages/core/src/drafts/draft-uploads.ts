import { isRecord } from '../lib/is-record.ts'
import type { FileAttachment } from '../types/comment.ts'
import { isUploadRunning } from './upload-coordinator.ts'

/** A file attached to a draft. It is part of the draft as soon as its upload starts. */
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
  /** `error` is a message for the user. */
  | { status: 'failed'; error: string }
)

const attachmentsCache = new WeakMap<readonly DraftUpload[], FileAttachment[]>()

/** The attachments whose upload has finished. Memoised per list, so that the result is stable between renders. */
export function uploadedAttachments(uploads: readonly DraftUpload[]): FileAttachment[] {
  const known = attachmentsCache.get(uploads)
  if (known) return known
  const attachments = uploads.flatMap((upload) => (upload.status === 'uploaded' ? [upload.attachment] : []))
  attachmentsCache.set(uploads, attachments)
  return attachments
}

export const hasUploadingDraft = (uploads: readonly DraftUpload[]): boolean =>
  uploads.some(({ status }) => status === 'uploading')

/** Drops the download URLs: they are signed and expire soon, so they are requested again when needed. */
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
 * Reads the uploads of a stored draft. Unfinished uploads are dropped unless this window is still running them, because
 * a reload aborts uploads. `held` are the draft's uploads in memory. Those still running are added if they are missing
 * in storage, because another window may have stored the draft without them.
 */
export function normalizeStoredUploads(stored: unknown, held: readonly DraftUpload[] = []): DraftUpload[] {
  const uploads = (Array.isArray(stored) ? stored : []).flatMap((item: unknown): DraftUpload[] => {
    if (isRecord(item) && typeof item['clientUploadId'] === 'string' && typeof item['status'] === 'string') {
      const { status, clientUploadId, attachment } = item
      const isUsable =
        status === 'uploaded' ? isAttachment(attachment) : status !== 'uploading' || isUploadRunning(clientUploadId)
      return isUsable ? [item as DraftUpload] : []
    }
    // Older versions stored plain attachments.
    return isAttachment(item) ? [attachmentToDraftUpload(item)] : []
  })
  const known = new Set(uploads.map(({ clientUploadId }) => clientUploadId))
  const running = held.filter(({ status, clientUploadId }) => status === 'uploading' && !known.has(clientUploadId))
  return [...uploads, ...running]
}
