import type { TimelineEntry } from '@quorvel/core/types/comment.ts'

/** How many entries the last group shows until the reader expands the older ones. */
export const LAST_ACTIVITY_BLOCK_VISIBLE_LIMIT = 8

export const hasHandoff = (entries: readonly TimelineEntry[]): boolean =>
  entries.some(({ details }) => details?.['handoff_to_id'])

/** How many entries a group shows before the reader opens or closes it. */
export function activityLinesAtFirst(entries: readonly TimelineEntry[], isLast: boolean): number {
  if (isLast) return Math.min(entries.length, LAST_ACTIVITY_BLOCK_VISIBLE_LIMIT)
  return hasHandoff(entries) ? entries.length : 0
}
