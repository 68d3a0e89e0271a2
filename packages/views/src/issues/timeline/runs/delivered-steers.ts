import { commentSupplementReceipts } from '@quorvel/core/issues/timeline/comment-runs.ts'
import type { ActorType } from '@quorvel/core/types/actor.ts'
import type { TimelineEntry } from '@quorvel/core/types/comment.ts'
import type { TranscriptStep } from '../../../runs/transcript/build-steps.ts'

/** A comment that was delivered to a run in progress. */
export interface DeliveredSteer {
  id: string
  actorType: ActorType
  actorId: string
  /** The text of the comment as Markdown. */
  content: string
  deliveredAt: string
}

const noSteers: readonly DeliveredSteer[] = []

export function deliveredSteers(entries: readonly TimelineEntry[], taskId: string): readonly DeliveredSteer[] {
  const steers = entries.flatMap((entry): DeliveredSteer[] => {
    if (entry.type !== 'comment') return []
    const deliveredAt = commentSupplementReceipts(entry).find(
      ({ task_id, status, delivered_at }) => task_id === taskId && status === 'delivered' && delivered_at,
    )?.delivered_at
    if (!deliveredAt) return []
    const { id, actor_type: actorType, actor_id: actorId, content = '' } = entry
    return [{ id, actorType, actorId, content, deliveredAt }]
  })
  return steers.length > 0 ? steers : noSteers
}

export type InterleavedItem = { row: TranscriptStep; steer?: undefined } | { row?: undefined; steer: DeliveredSteer }

/**
 * Places delivered comments among the steps of a run, by time. With `hasEarlier`, the rows don't include the run's first steps, and comments
 * delivered before the first row are left out.
 */
export function interleaveSteers(
  rows: readonly TranscriptStep[],
  steers: readonly DeliveredSteer[],
  hasEarlier: boolean,
): InterleavedItem[] {
  if (steers.length === 0) return rows.map((row) => ({ row }))
  const startOf = (row: TranscriptStep | undefined) => Date.parse(row?.startedAt ?? '')
  const first = startOf(rows[0])
  // Comparisons with an invalid time are false, so such a row never pulls a steer in front of it.
  const waiting = steers
    .map((steer) => ({ steer, at: Date.parse(steer.deliveredAt) }))
    .toSorted((one, other) => one.at - other.at)
    .filter(({ at }) => !(hasEarlier && at < first))
  const items: InterleavedItem[] = []
  for (const row of rows) {
    const start = startOf(row)
    while (waiting[0] && waiting[0].at < start) items.push({ steer: waiting.shift()!.steer })
    items.push({ row })
  }
  return [...items, ...waiting.map(({ steer }) => ({ steer }))]
}
