/*
 * Turns the flat list of timeline entries and the standalone runs into the rows to display.
 * buildTimelineView collects the replies of each thread and groups what remains at the top level,
 * flattenGroups makes one row of each group, and keepItems swaps in rows of the last build where
 * nothing changed. Object identity matters throughout: lists, counted entries and rows are reused
 * so that unchanged parts of the page don't rerender.
 */
import type { TimelineEntry } from '../../types/comment.ts'
import type { CommentRun } from './comment-runs.ts'
import { isRunSlot, orderTimelineWithRuns, type TimelineSlot } from './reading-order.ts'
import { collectThreadReplies, repliesByParent } from './timeline-entries.ts'

export type RepliesByThread = ReadonlyMap<string, readonly TimelineEntry[]>

export type TimelineGroup =
  | { type: 'run'; run: CommentRun; entry: TimelineEntry | undefined }
  | { type: 'activities'; entries: TimelineEntry[] }
  | { type: 'comment'; entries: [TimelineEntry] }

/** One row of the timeline. */
export type TimelineItem =
  | { kind: 'run'; id: string; run: CommentRun; entry: TimelineEntry | undefined }
  | { kind: 'comment' | 'resolved-bar'; id: string; entry: TimelineEntry }
  | { kind: 'activity-group'; id: string; entries: TimelineEntry[] }

/**
 * Two minutes, measured between neighbouring activities and not from the first one.
 */
const COALESCE_MS = 120_000
/**
 * Repeats of these merge however far apart they are, as long as they are adjacent and by the same
 * actor.
 */
const NO_TIME_LIMIT_ACTIONS = new Set(['task_completed', 'task_failed', 'wakeup_checkin'])
/** Entries with important details, which must not be merged into one with a count. */
const NEVER_COALESCE_ACTIONS = new Set([
  'squad_leader_evaluated',
  'squad_handoff',
  'wakeup_created',
  'wakeup_triggered',
  'wakeup_timed_out',
  'wakeup_paused',
  'duplicate_marked',
  'duplicate_unmarked',
  'duplicate_added',
  'duplicate_removed',
])

/**
 * The earlier entry may itself be a merged one, which carries the time of its latest activity.
 * Activities at 0:00, 1:30 and 3:00 therefore become one entry with a count of 3, although the
 * first and last are three minutes apart.
 */
function coalesces(earlier: TimelineEntry, later: TimelineEntry): boolean {
  const { action = '' } = later
  return (
    !NEVER_COALESCE_ACTIONS.has(action) &&
    (['type', 'action', 'actor_type', 'actor_id'] as const).every((field) => earlier[field] === later[field]) &&
    (NO_TIME_LIMIT_ACTIONS.has(action) ||
      Math.abs(Date.parse(later.created_at) - Date.parse(earlier.created_at)) <= COALESCE_MS)
  )
}

/** Reuses the record for the same count, so that its row doesn't rerender. */
const known = new WeakMap<TimelineEntry, TimelineEntry>()
/**
 * The key is the unmerged entry from the timeline, so a reloaded entry gets a new record and the
 * old one can be collected. Only the last count is held for each entry.
 */
function counted(entry: TimelineEntry, count: number): TimelineEntry {
  const held = known.get(entry)
  if (held?.coalesced_count === count) return held
  const next = { ...entry, coalesced_count: count }
  known.set(entry, next)
  return next
}

/** Groups consecutive activities, and merges similar ones into one entry with a count. */
function groupSlots(slots: readonly TimelineSlot[]): TimelineGroup[] {
  const groups: TimelineGroup[] = []
  for (const slot of slots) {
    if (isRunSlot(slot)) {
      groups.push({ type: 'run', ...slot })
      continue
    }
    if (slot.type === 'comment') {
      groups.push({ type: 'comment', entries: [slot] })
      continue
    }
    const last = groups.at(-1)
    // A comment or run in between ends the group, so activities on either side of it are not
    // merged.
    const before = last?.type === 'activities' ? last.entries.at(-1) : undefined
    // On a merge the later entry takes the place of the earlier one and continues its count: an
    // entry without a count stands for 1, so the first merge gives 2.
    if (last?.type !== 'activities' || !before) groups.push({ type: 'activities', entries: [slot] })
    else if (coalesces(before, slot)) last.entries.splice(-1, 1, counted(slot, (before.coalesced_count ?? 1) + 1))
    else last.entries.push(slot)
  }
  return groups
}

/**
 * Compares entries by identity, so an entry that was copied counts as changed even if its fields
 * are equal.
 */
export const shallowEqualEntries = (one: readonly TimelineEntry[], other: readonly TimelineEntry[]): boolean =>
  one.length === other.length && one.every((entry, at) => entry === other[at])

/**
 * Splits a timeline into threads. Unchanged threads keep their list of replies from `previous`. A reply whose parent is
 * not loaded becomes a thread of its own, because it would not be shown otherwise.
 */
export function buildTimelineView(
  timeline: readonly TimelineEntry[],
  standaloneRuns: readonly CommentRun[],
  previous: RepliesByThread,
): { threadReplies: RepliesByThread; groups: TimelineGroup[] } {
  const replies = repliesByParent(timeline)
  const comments = new Set(timeline.flatMap(({ type, id }) => (type === 'comment' ? id : [])))
  // Activities stay at the top level even if they have a parent, since only comments are collected
  // as replies.
  const top = timeline.filter(({ type, parent_id }) => type === 'activity' || !parent_id || !comments.has(parent_id))
  const threadReplies = new Map<string, readonly TimelineEntry[]>()
  for (const { type, id } of top) {
    if (type !== 'comment') continue
    const now = collectThreadReplies(id, replies)
    const before = previous.get(id)
    // Handing back the previous list keeps its reference stable for the component that shows the
    // thread.
    threadReplies.set(id, before && shallowEqualEntries(before, now) ? before : now)
  }
  // The index is needed only to place runs, so it stays empty when there are none.
  const entryById = new Map(standaloneRuns.length > 0 ? timeline.map((entry) => [entry.id, entry]) : [])
  return { threadReplies, groups: groupSlots(orderTimelineWithRuns(top, standaloneRuns, entryById)) }
}

export function flattenGroups(groups: readonly TimelineGroup[], expandedResolved: ReadonlySet<string>): TimelineItem[] {
  return groups.map((group): TimelineItem => {
    // A run without an entry is identified by its task instead.
    if (group.type === 'run')
      return { kind: 'run', id: group.entry?.id ?? group.run.task.id, run: group.run, entry: group.entry }
    if (group.type === 'activities') return { kind: 'activity-group', id: group.entries[0]!.id, entries: group.entries }
    const [entry] = group.entries
    // Only a resolved root folds into a bar. A thread resolved by a reply keeps its comment row
    // here.
    const isFolded = entry.resolved_at && !expandedResolved.has(entry.id)
    return { kind: isFolded ? 'resolved-bar' : 'comment', id: entry.id, entry }
  })
}

function isSameItem(one: TimelineItem, other: TimelineItem): boolean {
  // Folding a thread changes the kind but not the id, so both are compared. Equal kinds also
  // justify the casts below.
  if (one.kind !== other.kind || one.id !== other.id) return false
  if (one.kind === 'activity-group') return shallowEqualEntries(one.entries, (other as typeof one).entries)
  if (one.entry !== (other as typeof one).entry) return false
  // The task is compared instead of the run, so a rebuilt run object around the same task still
  // counts as unchanged.
  return one.kind !== 'run' || one.run.task === (other as typeof one).run.task
}

/** Replaces unchanged items by those of the last build, so that their rows don't rerender. */
export function keepItems(before: readonly TimelineItem[], now: readonly TimelineItem[]): readonly TimelineItem[] {
  // Items are matched by id and not by position, so a row inserted above doesn't make the rows
  // below it count as changed.
  const held = new Map(before.map((item) => [item.id, item]))
  return now.map((item) => {
    const same = held.get(item.id)
    return same && isSameItem(same, item) ? same : item
  })
}
