import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'

/** Resolves with null or undefined if the upload has failed. */
export type UploadHandler = (file: File, uploadId: string) => Promise<UploadResult | null | undefined>
