import type { TimelineEntry } from '@quorvel/core/types/comment.ts'

export interface MinimapThread {
  /** The id of the root comment. */
  id: string
  entry: TimelineEntry
  replies: readonly TimelineEntry[]
  participants: readonly TimelineEntry[]
  resolved: boolean
  resolutionReplyId?: string | undefined
}

interface Landmark {
  id: string
  /** The id of the element on the page to scroll to. */
  anchorId: string
}

export type MinimapItem =
  | (Landmark & { kind: 'description'; entry?: undefined; thread?: undefined })
  | (Landmark & { kind: 'subIssues'; entry?: undefined; thread?: undefined })
  | (Landmark & { kind: 'thread' | 'reply'; entry: TimelineEntry; thread: MinimapThread })

/** Lists the landmarks of an issue's page in order. Replies of resolved threads are left out unless unfolded. */
export function buildItems(
  descriptionId: string,
  subIssuesId: string | undefined,
  threads: readonly MinimapThread[],
  unfolded: ReadonlySet<string>,
): MinimapItem[] {
  const items: MinimapItem[] = [{ kind: 'description', id: descriptionId, anchorId: descriptionId }]
  if (subIssuesId) items.push({ kind: 'subIssues', id: subIssuesId, anchorId: subIssuesId })
  for (const thread of threads) {
    const { id, entry, replies, resolved } = thread
    items.push({ kind: 'thread', id, anchorId: `comment-${id}`, entry, thread })
    if (resolved && !unfolded.has(id)) continue
    for (const reply of replies)
      items.push({ kind: 'reply', id: reply.id, anchorId: `comment-${reply.id}`, entry: reply, thread })
  }
  return items
}
