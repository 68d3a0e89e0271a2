import { getPreviewKind } from '@quorvel/core/attachments/preview-kind.ts'
import { byCodeUnits } from '@quorvel/core/lib/by-code-units.ts'
import type { FileAttachment, TimelineEntry } from '@quorvel/core/types/comment.ts'
import { isDocumentFile } from '../../editor/attachments/file-icon.tsx'

/** A file that comments of an issue have delivered. Uploads with the same name are its versions. */
export interface DeliverableFile {
  key: string
  /** Oldest first, so version 1 is the first element. */
  versions: readonly FileAttachment[]
  /** The newest upload; in a list for display, the upload that the entry shows. */
  latest: FileAttachment
}

/** Sorts uploads by time, oldest first. */
const compareUploads = (one: FileAttachment, other: FileAttachment) =>
  byCodeUnits(one.created_at, other.created_at) || byCodeUnits(one.id, other.id)

/** Uploads with the same key are versions of one file. macOS writes accents in another form than other systems. */
export const deliverableKey = (filename: string): string => filename.normalize('NFC')

/** Comments from the list of attachments. That list is complete, while the timeline may lack old comments. */
export function deliverableInventoryFromAttachments(attachments: readonly FileAttachment[]): TimelineEntry[] {
  const comments = new Map<string, TimelineEntry & { attachments: FileAttachment[] }>()
  for (const attachment of attachments) {
    const { comment_id: id, comment_author_type, comment_author_id, comment_created_at } = attachment
    if (!id || !comment_author_type || !comment_author_id || !comment_created_at) continue
    const known = comments.get(id)
    if (known) known.attachments.push(attachment)
    else
      comments.set(id, {
        type: 'comment',
        id,
        actor_type: comment_author_type,
        actor_id: comment_author_id,
        created_at: comment_created_at,
        attachments: [attachment],
      })
  }
  return [...comments.values()]
}

/** Merges both sources, oldest first. The timeline is more current than the list of attachments, and knows which comments are deleted. */
export function mergeDeliverableSources(
  inventory: readonly TimelineEntry[],
  timeline: readonly TimelineEntry[],
): TimelineEntry[] {
  const comments = new Map(inventory.map((entry) => [entry.id, entry]))
  for (const entry of timeline) if (entry.type === 'comment') comments.set(entry.id, entry)
  return [...comments.values()]
    .filter(({ deleted_at }) => !deleted_at)
    .toSorted((one, other) => byCodeUnits(one.created_at, other.created_at) || byCodeUnits(one.id, other.id))
}

type DeliveringComment = Pick<TimelineEntry, 'attachments' | 'deleted_at'> & { type?: TimelineEntry['type'] }

/** Groups the uploads of comments by file, the file with the newest upload first. */
export function collectDeliverableFiles(
  comments: readonly (DeliveringComment | null | undefined)[],
): DeliverableFile[] {
  const uploads = new Map<string, FileAttachment>()
  for (const comment of comments) {
    if (!comment || comment.deleted_at || (comment.type && comment.type !== 'comment')) continue
    for (const attachment of comment.attachments ?? [])
      if (attachment.id && !uploads.has(attachment.id)) uploads.set(attachment.id, attachment)
  }
  return [...Map.groupBy(uploads.values(), ({ filename }) => deliverableKey(filename))]
    .map(([key, files]) => {
      const versions = files.toSorted(compareUploads)
      return { key, versions, latest: versions.at(-1)! }
    })
    .toSorted((one, other) => compareUploads(other.latest, one.latest))
}

export type DeliverableCategory = 'image' | 'document' | 'video' | 'other'

export function deliverableCategory({ content_type = '', filename }: FileAttachment): DeliverableCategory {
  const kind = getPreviewKind(content_type, filename)
  if (kind === 'image' || kind === 'video') return kind
  return isDocumentFile(content_type, filename) ? 'document' : 'other'
}

/** The entries to show, newest first. Images of one name often show different things, so each upload gets an entry of its own. */
export function displayDeliverableFiles(files: readonly DeliverableFile[]): DeliverableFile[] {
  return files
    .flatMap((file) =>
      deliverableCategory(file.latest) === 'image'
        ? file.versions.map((upload) => ({ ...file, key: `${file.key}\0${upload.id}`, latest: upload }))
        : file,
    )
    .toSorted((one, other) => compareUploads(other.latest, one.latest))
}

/** Version number of an upload, starting at 1. */
export const versionOf = ({ versions }: DeliverableFile, uploadId: string): number =>
  versions.findIndex(({ id }) => id === uploadId) + 1
