import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { useMemo, useState } from 'react'
import type { LiveRef } from '../extensions/options.ts'
import type { UploadHandler } from '../extensions/upload/upload-result.ts'

/**
 * Adds the files that were uploaded in this editor to those of the host. The host may not have them yet, or only
 * with an expired URL.
 */
function withOwnUploads(
  attachments: readonly FileAttachment[],
  uploads: readonly UploadResult[],
): readonly FileAttachment[] {
  if (uploads.length === 0) return attachments
  const own = new Map(uploads.map((upload) => [upload.id, upload]))
  const known = new Set(attachments.map(({ id }) => id))
  return [
    ...attachments.map((attachment) => {
      const upload = own.get(attachment.id)
      return upload && !attachment.download_url ? { ...attachment, download_url: upload.download_url } : attachment
    }),
    ...uploads.filter(({ id }) => !known.has(id)),
  ]
}

const none: readonly FileAttachment[] = []

/** Remembers uploaded files, so that they can be shown before the host has received them. */
export function useOwnUploads(
  host: LiveRef<{ onUploadFile?: UploadHandler }>,
  attachments: readonly FileAttachment[] = none,
) {
  const [uploads, setUploads] = useState<readonly UploadResult[]>([])
  const [uploadRef] = useState<LiveRef<UploadHandler | undefined>>(() => {
    const upload: UploadHandler = async (file, uploadId) => {
      const result = await host.current.onUploadFile?.(file, uploadId)
      if (result?.id) setUploads((held) => [...held.filter(({ id }) => id !== result.id), result])
      return result
    }
    return {
      get current() {
        return host.current.onUploadFile && upload
      },
    }
  })
  return { uploadRef, files: useMemo(() => withOwnUploads(attachments, uploads), [attachments, uploads]) }
}
