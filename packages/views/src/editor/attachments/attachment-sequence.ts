import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { matchAttachmentByURL } from './attachment-url.ts'
import { extractInlineRefs } from './inline-refs.ts'
import { orderStandaloneAttachments, selectStandaloneAttachments } from './standalone-attachments.ts'

/** A text on a page and the files that belong to it. */
export interface AttachmentSequenceBlock {
  id?: string | undefined
  content?: string | undefined
  attachments?: readonly FileAttachment[] | undefined
  /** If false, includes only the files that the text shows inline. */
  standalone?: boolean | undefined
}

export interface AttachmentSequenceItem {
  /** The attachment's id, or the URL of a file without a record. */
  key: string
  url: string
  filename: string
  attachment?: FileAttachment | undefined
  /** True if the file was inserted as an image. It is then treated as one, regardless of its name. */
  imageByConstruction: boolean
  blockId?: string | undefined
}

/** Whether the viewer can open a file. Not called for files that were inserted as images. */
export type IncludeInSequence = (contentType: string, filename: string, hasRecord: boolean) => boolean

/** Returns the files of a page in reading order without duplicates, so that the viewer can step through them. */
export function collectAttachmentSequence(
  blocks: readonly (AttachmentSequenceBlock | null | undefined)[],
  include: IncludeInSequence,
): AttachmentSequenceItem[] {
  const items = new Map<string, AttachmentSequenceItem>()
  const add = (
    item: { url: string; filename: string; attachment?: FileAttachment | undefined; isImage: boolean },
    blockId: string | undefined,
  ) => {
    const { attachment, isImage } = item
    const key = attachment?.id || item.url
    const filename = attachment?.filename || item.filename
    if (!key || items.has(key)) return
    if (!isImage && !include(attachment?.content_type ?? '', filename || item.url, attachment !== undefined)) return
    const url = attachment?.download_url || attachment?.markdown_url || attachment?.url || item.url
    items.set(key, { key, url, filename, attachment, imageByConstruction: isImage, blockId })
  }
  for (const block of blocks) {
    if (!block) continue
    const { id, content = '', attachments = [], standalone } = block
    for (const { url, filename, isFileCard } of extractInlineRefs(content))
      add({ url, filename, attachment: matchAttachmentByURL(url, attachments), isImage: !isFileCard }, id)
    if (standalone === false) continue
    for (const attachment of orderStandaloneAttachments(selectStandaloneAttachments(content, attachments)))
      add({ url: '', filename: '', attachment, isImage: false }, id)
  }
  return [...items.values()]
}
