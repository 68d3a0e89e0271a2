import type { PreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { withoutDirectionMarks } from '@quorvel/core/lib/direction-marks.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { absolutizeMediaURL, pickInlineMediaURL } from './media-addresses.ts'

/** The file to show, given either by its record or by a URL. */
export type AttachmentInput =
  | { kind: 'record'; attachment: FileAttachment }
  | {
      kind: 'url'
      url: string
      filename?: string
      contentType?: string
      uploading?: boolean
      width?: number
      height?: number
      /** Shows the file as this type instead of deriving the type from its name. */
      forceKind?: PreviewKind
    }

export interface ImageSize {
  width: number
  height: number
}

export interface AttachmentViewState {
  filename: string
  contentType: string
  url: string
  attachmentId: string | undefined
  record: FileAttachment | undefined
  uploading: boolean
  width: number | undefined
  height: number | undefined
}

const pixelSize = (value: number | undefined): number | undefined =>
  value !== undefined && Number.isFinite(value) && value > 0 ? Math.round(value) : undefined

/** Returns an image's size, if the server has stored it. */
export function imageDimensions(record: Pick<FileAttachment, 'width' | 'height'>): ImageSize | undefined {
  const [width, height] = [pixelSize(record.width), pixelSize(record.height)]
  return width && height ? { width, height } : undefined
}

/** Returns what a view needs to show the file. `resolve` finds the record for a URL among the files of the surrounding text. */
export function normalize(
  input: AttachmentInput,
  resolve: (address: string) => FileAttachment | undefined,
  cdnDomain: string,
  cdnSigned: boolean,
): AttachmentViewState {
  const isRecord = input.kind === 'record'
  const record = isRecord ? input.attachment : input.url ? resolve(input.url) : undefined
  const given = isRecord ? undefined : input
  const address = given ? given.url : input.kind === 'record' ? input.attachment.url : ''
  const hasOwnSize = given?.width !== undefined || given?.height !== undefined
  const size = hasOwnSize ? given : record && imageDimensions(record)
  return {
    filename: withoutDirectionMarks(given?.filename || record?.filename || ''),
    contentType: given?.contentType || record?.content_type || '',
    url: absolutizeMediaURL(record ? pickInlineMediaURL(record, address, cdnDomain, cdnSigned) : address),
    attachmentId: record?.id || undefined,
    record,
    uploading: given?.uploading ?? false,
    width: size?.width,
    height: size?.height,
  }
}
