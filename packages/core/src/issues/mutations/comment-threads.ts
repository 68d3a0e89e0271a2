import type { TimelineEntry } from '../../types/comment.ts'

/** A deleted comment that is kept as a placeholder for its replies. */
export const isDeletedComment = (entry: TimelineEntry): boolean => entry.type === 'comment' && !!entry.deleted_at

export const sortTimelineEntriesAsc = (entries: readonly TimelineEntry[]): TimelineEntry[] =>
  entries.toSorted((a, b) => Date.parse(a.created_at) - Date.parse(b.created_at))

function withDescendants(entries: readonly TimelineEntry[], rootId: string): Set<string> {
  const found = new Set([rootId])
  for (let size = 0; size < found.size;) {
    size = found.size
    for (const { id, parent_id } of entries) if (parent_id && found.has(parent_id)) found.add(id)
  }
  return found
}

export function removeCommentSubtree(entries: TimelineEntry[], commentId: string): TimelineEntry[] {
  const removed = withDescendants(entries, commentId)
  return entries.some(({ id }) => removed.has(id)) ? entries.filter(({ id }) => !removed.has(id)) : entries
}

/** Applies a deletion that keeps replies. Placeholders without any replies left are removed too. */
export function applyCommentDeletion(entries: TimelineEntry[], commentId: string, deletedAt: string): TimelineEntry[] {
  const hasReply = (id: string, among: readonly TimelineEntry[]) => among.some(({ parent_id }) => parent_id === id)
  if (hasReply(commentId, entries))
    return entries.map((entry) =>
      entry.id === commentId
        ? { ...entry, ...UNRESOLVED, content: '', attachments: [], reactions: [], deleted_at: deletedAt }
        : entry,
    )

  const byId = new Map(entries.map((entry) => [entry.id, entry]))
  let left = entries
  let next = byId.get(commentId)
  while (next) {
    const { id, parent_id } = next
    left = left.filter((entry) => entry.id !== id)
    const parent = parent_id ? byId.get(parent_id) : undefined
    byId.delete(id)
    next = parent && isDeletedComment(parent) && !hasReply(parent.id, left) ? parent : undefined
  }
  return left
}

/** The root comment of a thread. Undefined if a parent isn't loaded, or if the parents form a loop. */
export function findThreadRoot(
  comments: ReadonlyMap<string, TimelineEntry>,
  commentId: string,
): TimelineEntry | undefined {
  const seen = new Set<string>()
  let entry = comments.get(commentId)
  while (entry?.parent_id) {
    if (seen.has(entry.id)) return undefined
    seen.add(entry.id)
    entry = comments.get(entry.parent_id)
  }
  return entry
}

/** The thread that a comment belongs to: its root with all replies. */
export function collectThreadCommentIds(entries: readonly TimelineEntry[], commentId: string): Set<string> {
  const comments = entries.filter(({ type }) => type === 'comment')
  const byId = new Map(comments.map((entry) => [entry.id, entry]))
  const seen = new Set<string>()
  let root = commentId
  for (
    let id: string | null | undefined = commentId;
    id && byId.has(id) && !seen.has(id);
    id = byId.get(id)?.parent_id
  ) {
    seen.add(id)
    root = id
  }
  return withDescendants(comments, root)
}

const UNRESOLVED = { resolved_at: null, resolved_by_type: null, resolved_by_id: null }

/** A thread has one resolution, so any other comment of the thread loses its mark. */
export function resolveInThread(entries: TimelineEntry[], commentId: string, resolvedAt: string): TimelineEntry[] {
  const thread = collectThreadCommentIds(entries, commentId)
  return entries.map((entry) => {
    if (entry.id === commentId) return { ...UNRESOLVED, ...entry, resolved_at: resolvedAt }
    return thread.has(entry.id) && entry.resolved_at ? { ...entry, ...UNRESOLVED } : entry
  })
}

export const reopenComment = (entries: TimelineEntry[], commentId: string): TimelineEntry[] =>
  entries.map((entry) => (entry.id === commentId ? { ...entry, ...UNRESOLVED } : entry))
