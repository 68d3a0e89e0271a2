import type { FileAttachment } from '@quorvel/core/types/comment.ts'

/** What a host's upload handler answers with. */
export interface UploadResult extends FileAttachment {
  /** The attachment's own address. */
  link: string
  /** The address to write into Markdown. */
  markdownLink: string
}

/** Answers with nothing when the upload was refused or failed. */
export type UploadHandler = (file: File, uploadId: string) => Promise<UploadResult | null | undefined>
