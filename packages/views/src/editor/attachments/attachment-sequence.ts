import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { matchAttachmentByURL } from './attachment-url.ts'
import { extractInlineRefs } from './inline-refs.ts'
import { orderStandaloneAttachments, selectStandaloneAttachments } from './standalone-attachments.ts'

/** One text of a page, with its files. */
export interface AttachmentSequenceBlock {
  id?: string | undefined
  content?: string | undefined
  attachments?: readonly FileAttachment[] | undefined
  /** False: only the files that the text shows in place. */
  standalone?: boolean | undefined
}

export interface AttachmentSequenceItem {
  /** The attachment's id, or the address of a file without a record. */
  key: string
  url: string
  filename: string
  attachment?: FileAttachment | undefined
  /** Written as an image, so it is one whatever its name says. */
  imageByConstruction: boolean
  blockId?: string | undefined
}

/** Whether the viewer can open a file. Images written as such are not asked about. */
export type IncludeInSequence = (contentType: string, filename: string, hasRecord: boolean) => boolean

/** The distinct files of a page in reading order, for the viewer to step through. */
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
