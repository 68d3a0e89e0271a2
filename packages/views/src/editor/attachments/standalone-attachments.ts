import { getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { attachmentReferenceUrls, normalizeDestination, withoutQuery } from './attachment-url.ts'

/** Whether a text shows or links a file, by any of its URLs. */
export const contentReferencesAttachment = (content: string, attachment: FileAttachment): boolean =>
  attachmentReferenceUrls(attachment)
    .map(withoutQuery)
    .some((address) => address !== '' && (content.includes(address) || content.includes(normalizeDestination(address))))

/** Returns the files that the text itself doesn't show, without duplicates of files that it does show. */
export function selectStandaloneAttachments(
  content: string,
  attachments: readonly FileAttachment[] = [],
): FileAttachment[] {
  if (!content) return [...attachments]
  const referenced = new Set(attachments.filter((file) => contentReferencesAttachment(content, file)))
  return attachments.filter(
    (file) =>
      !referenced.has(file) &&
      !attachments.some(
        (other) =>
          other.id !== file.id &&
          referenced.has(other) &&
          other.filename === file.filename &&
          other.content_type === file.content_type &&
          other.size_bytes === file.size_bytes,
      ),
  )
}

export const standaloneAttachmentGroup = ({ content_type = '', filename }: FileAttachment): 'image' | 'file' =>
  getPreviewKind(content_type, filename) === 'image' ? 'image' : 'file'

/** Sorts images before other files. The layout below a text and the viewer both use this order. */
export const orderStandaloneAttachments = (attachments: readonly FileAttachment[]): FileAttachment[] =>
  (['image', 'file'] as const).flatMap((group) =>
    attachments.filter((file) => standaloneAttachmentGroup(file) === group),
  )
