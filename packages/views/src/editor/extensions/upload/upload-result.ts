import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { escapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import { IMAGE_EXTS } from '@quorvel/ui/markdown/image-extensions.ts'

/** Resolves with null or undefined if the upload has failed. */
export type UploadHandler = (file: File, uploadId: string) => Promise<UploadResult | null | undefined>

/** Returns the Markdown of an uploaded file, to add it to a text without an editor. */
export function markdownOfUpload({ filename, content_type, markdownLink }: UploadResult): string {
  const isImage = content_type?.startsWith('image/') ?? IMAGE_EXTS.test(filename)
  return `${isImage ? '!' : '!file'}[${escapeMarkdownLabel(filename)}](${markdownLink})`
}
