import { isEndedTaskStatus } from '../../agents/latest-run.ts'
import type { SupplementReceipt, TimelineEntry } from '../../types/comment.ts'
import type { AgentTask } from '../../types/task.ts'
import { findThreadRoot } from '../mutations/comment-threads.ts'

/** An agent run, placed among the comments. */
export interface CommentRun {
  task: AgentTask
  /** The run's reply, or the comment that it answers if there is none. */
  commentId: string | undefined
  /** The comment that the run answers. */
  anchorCommentId: string | undefined
  hasReply: boolean
}

export type RunsByThread = ReadonlyMap<string, readonly CommentRun[]>

export interface CommentRunView {
  /** The given entries, with the replies of runs moved below the comments that they answer. */
  timeline: TimelineEntry[]
  /** By the id of the thread's root. */
  runs: RunsByThread
  /** Runs that answer no comment. */
  standaloneRuns: readonly CommentRun[]
}

/** One receipt for each running turn that a comment was sent to. Older servers send a single one in separate fields. */
export function commentSupplementReceipts(entry: TimelineEntry): readonly SupplementReceipt[] {
  if (entry.supplements?.length) return entry.supplements
  const { supplement_task_id: task_id, supplement_status: status } = entry
  if (!task_id || !status) return noReceipts
  return [
    {
      task_id,
      status,
      failure_reason: entry.supplement_failure_reason ?? null,
      delivered_at: entry.supplement_delivered_at ?? null,
    },
  ]
}
const noReceipts: readonly SupplementReceipt[] = []

/** Whether the comment is still on its way to the run: neither delivered nor failed. */
export const isSupplementInFlight = ({ status }: SupplementReceipt): boolean =>
  status !== 'delivered' && status !== 'failed'

export const isActiveCommentRun = ({ status }: Pick<AgentTask, 'status'>): boolean => !isEndedTaskStatus(status)

/** Runs without a reply that are not shown: those that completed, and those cancelled before they started. */
const isObsoleteCommentRun = ({ status, started_at, cancelled_by_comment_change }: AgentTask): boolean =>
  status === 'completed' || (status === 'cancelled' && (!started_at || cancelled_by_comment_change === true))

const isLater = (one: TimelineEntry, other: TimelineEntry) =>
  one.created_at === other.created_at ? one.id > other.id : one.created_at > other.created_at

const byBeginning = (one: AgentTask, other: AgentTask) =>
  one.created_at < other.created_at || (one.created_at === other.created_at && one.id < other.id) ? -1 : 1

/**
 * Whether the server has recorded in `delivered_comment_ids` which comments the agent received with this run. Before
 * that, these are assumed to be the comment that triggered the run and those that were merged into it.
 */
function wasDelivered({ status, delivered_comment_ids, dispatched_at, started_at }: AgentTask): boolean {
  if (!delivered_comment_ids || status === 'queued') return false
  if (status === 'dispatched') return delivered_comment_ids.length > 0
  return !((status === 'cancelled' || status === 'failed') && !dispatched_at && !started_at)
}

class CommentIndex {
  readonly byId = new Map<string, TimelineEntry>()
  readonly outputs = new Map<string, TimelineEntry[]>()
  /** The comments that steered each run. */
  readonly steers = new Map<string, string[]>()
  readonly #places = new Map<string, number>()

  constructor(timeline: readonly TimelineEntry[]) {
    for (const [place, entry] of timeline.entries()) {
      if (entry.type !== 'comment') continue
      this.byId.set(entry.id, entry)
      this.#places.set(entry.id, place)
      const task = entry.actor_type === 'agent' ? entry.source_task_id : undefined
      if (task) this.outputs.set(task, [...(this.outputs.get(task) ?? []), entry])
      for (const { task_id } of commentSupplementReceipts(entry))
        this.steers.set(task_id, [...(this.steers.get(task_id) ?? []), entry.id])
    }
  }

  latest(entries: readonly TimelineEntry[]): TimelineEntry | undefined {
    const place = ({ id }: TimelineEntry) => this.#places.get(id) ?? -1
    return entries.reduce<TimelineEntry | undefined>((latest, entry) => {
      if (!latest || entry.created_at > latest.created_at) return entry
      return entry.created_at === latest.created_at && place(entry) > place(latest) ? entry : latest
    }, undefined)
  }

  readonly rootOf = (id: string): string | undefined => findThreadRoot(this.byId, id)?.id
}

/**
 * The comment that a run answers. A retry without one inherits it from its parent run. `earlier` holds the last build's
 * anchors.
 */
function findAnchor(
  task: AgentTask,
  comments: CommentIndex,
  tasks: ReadonlyMap<string, AgentTask>,
  earlier: ReadonlyMap<string, string | undefined>,
): string | undefined {
  const seen = new Set<string>()
  for (let source: AgentTask | undefined = task; source && !seen.has(source.id);) {
    seen.add(source.id)
    const { trigger_comment_id: trigger } = source
    const covered = new Set(
      [
        ...(wasDelivered(source)
          ? source.delivered_comment_ids!
          : [trigger ?? '', ...(source.coalesced_comment_ids ?? [])]),
        ...(source.supplement_comment_ids ?? []),
        ...(comments.steers.get(source.id) ?? []),
      ].filter(Boolean),
    )
    const candidates = [...covered].flatMap((id) => comments.byId.get(id) ?? [])
    const latest = comments.latest(candidates)?.id
    const isComplete = candidates.length === covered.size
    const held = earlier.get(source.id)
    let anchor = trigger && covered.has(trigger) ? trigger : (latest ?? [...covered][0])
    if (isComplete && latest) {
      const roots = new Set(candidates.map(({ id }) => comments.rootOf(id)))
      if (roots.size === 1 && !roots.has(undefined)) anchor = latest
    }
    // While comments are still loading, the run must not jump between them.
    if (held && covered.has(held) && !isComplete) anchor = comments.byId.has(held) ? held : (latest ?? held)
    if (anchor) return anchor
    source = tasks.get(source.parent_task_id ?? '')
  }
  return undefined
}

/** Places the runs of an issue among its comments. `previous` is the `runs` of the last result. */
export function buildCommentRunView(
  runs: readonly AgentTask[],
  timeline: TimelineEntry[],
  previous: RunsByThread,
): CommentRunView {
  const tasks = new Map(runs.filter(({ kind }) => kind !== 'quick_create').map((task) => [task.id, task]))
  if (tasks.size === 0) return { timeline, runs: noRuns, standaloneRuns: [] }
  const comments = new CommentIndex(timeline)
  const earlier = new Map(
    [...previous.values()].flat().map(({ task, anchorCommentId }) => [task.id, anchorCommentId] as const),
  )

  const placed: CommentRun[] = []
  const parents = new Map<string, string>()
  for (const task of [...tasks.values()].toSorted(byBeginning)) {
    const outputs = comments.outputs.get(task.id) ?? []
    const reply = outputs.reduce<TimelineEntry | undefined>(
      (latest, entry) => (latest && !isLater(entry, latest) ? latest : entry),
      undefined,
    )
    if (!reply && isObsoleteCommentRun(task)) continue
    const anchor = findAnchor(task, comments, tasks, earlier)
    if (anchor && reply && reply.id !== anchor)
      for (const { id, parent_id } of outputs) if (id === reply.id || !parent_id) parents.set(id, anchor)
    placed.push({
      task,
      commentId: reply?.id ?? anchor,
      anchorCommentId: anchor ?? reply?.parent_id ?? undefined,
      hasReply: reply !== undefined,
    })
  }

  const parentOf = (id: string) => parents.get(id) ?? comments.byId.get(id)?.parent_id ?? undefined
  for (const moved of parents.keys()) if (formsLoop(moved, parentOf)) parents.delete(moved)
  const projected =
    parents.size === 0
      ? timeline
      : timeline.map((entry) => {
          const parent = parents.get(entry.id)
          return parent && parent !== entry.parent_id ? movedBelow(entry, parent) : entry
        })

  const threads = new Map<string, CommentRun[]>()
  for (const run of placed) {
    const root = headOf(run.anchorCommentId ?? run.commentId, comments.byId, parentOf)
    if (root) threads.set(root, [...(threads.get(root) ?? []), run])
  }
  const kept = [...threads].map(([root, now]) => {
    const before = previous.get(root)
    return [root, before && isSameRuns(before, now) ? before : now] as const
  })
  return {
    timeline: projected,
    runs: new Map(kept),
    standaloneRuns: placed.filter(({ anchorCommentId }) => anchorCommentId === undefined),
  }
}

const noRuns: RunsByThread = new Map()

const ownThreads = new WeakSet<TimelineEntry>()
/** Whether a reply is an agent's answer that has a thread of its own on the server, and is only shown in this one. */
export const hasOwnThread = (reply: TimelineEntry): boolean => ownThreads.has(reply)

/** Reuses the record for the same parent, so that its row doesn't rerender. */
const moved = new WeakMap<TimelineEntry, TimelineEntry>()
function movedBelow(entry: TimelineEntry, parent: string): TimelineEntry {
  const held = moved.get(entry)
  if (held?.parent_id === parent) return held
  const next = { ...entry, parent_id: parent }
  moved.set(entry, next)
  if (!entry.parent_id) ownThreads.add(next)
  return next
}

function formsLoop(start: string, parentOf: (id: string) => string | undefined): boolean {
  const seen = new Set<string>()
  for (let id = parentOf(start); id && !seen.has(id); id = parentOf(id)) {
    if (id === start) return true
    seen.add(id)
  }
  return false
}

function headOf(
  start: string | undefined,
  comments: ReadonlyMap<string, TimelineEntry>,
  parentOf: (id: string) => string | undefined,
): string | undefined {
  if (!start || !comments.has(start)) return undefined
  const seen = new Set<string>()
  let head = start
  for (let id: string | undefined = start; id && comments.has(id) && !seen.has(id); id = parentOf(id)) {
    seen.add(id)
    head = id
  }
  return head
}

const isSameRuns = (before: readonly CommentRun[], now: readonly CommentRun[]) =>
  before.length === now.length &&
  before.every((run, at) => {
    const other = now[at]!
    return (['task', 'commentId', 'anchorCommentId', 'hasReply'] as const).every((field) => run[field] === other[field])
  })
