import type { PreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'

/** A file for the attachment viewer: either an attachment's record or a URL. */
export type PreviewSource =
  | { kind: 'full'; attachment: FileAttachment }
  | { kind: 'url'; url: string; filename: string; forceKind?: PreviewKind | undefined }
