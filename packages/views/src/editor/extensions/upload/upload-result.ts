import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'

/** Answers with nothing when the upload was refused or failed. */
export type UploadHandler = (file: File, uploadId: string) => Promise<UploadResult | null | undefined>
