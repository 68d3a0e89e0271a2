import type { PreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'

/** What the attachment viewer opens: an attachment by its record, or a file that is only known by its address. */
export type PreviewSource =
  | { kind: 'full'; attachment: FileAttachment }
  | { kind: 'url'; url: string; filename: string; forceKind?: PreviewKind | undefined }
