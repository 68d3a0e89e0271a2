import { QueryClient } from '@tanstack/react-query'
import { describe, expect, it } from 'vitest'
import type { Comment, TimelineEntry } from '../../types/comment.ts'
import type { AgentTask } from '../../types/task.ts'
import { issueKeys } from '../keys.ts'
import { buildCommentRunView, hasOwnThread, type CommentRun, type RunsByThread } from './comment-runs.ts'
import { orderVisibleThreadRows } from './reading-order.ts'
import { commentToAnswer } from './slash-targets.ts'
import { deriveThreadResolution, distinctAuthors, resolvedThreadRootIds } from './thread-resolution.ts'
import { applyCommentReaction, applyCommentSnapshot, insertTimelineEntry } from './timeline-changes.ts'
import { mergeCommentThread } from './timeline-entries.ts'
import { buildTimelineView, flattenGroups } from './timeline-view.ts'

const at = (seconds: number) => new Date(Date.UTC(2026, 0, 1, 9, 0, seconds)).toISOString()

const comment = (id: string, seconds: number, fields: Partial<TimelineEntry> = {}): TimelineEntry => ({
  type: 'comment',
  id,
  actor_type: 'member',
  actor_id: 'mira',
  content: id,
  created_at: at(seconds),
  ...fields,
})
const activity = (id: string, seconds: number, fields: Partial<TimelineEntry> = {}): TimelineEntry => ({
  ...comment(id, seconds),
  type: 'activity',
  action: 'status_changed',
  ...fields,
})
const stored = (id: string, fields: Partial<Comment> = {}): Comment => ({
  id,
  issue_id: 'i',
  content: `${id} of the server`,
  author_type: 'member',
  author_id: 'mira',
  created_at: at(0),
  ...fields,
})

describe('what others write', () => {
  const key = issueKeys.timeline('i')
  function hold(...entries: TimelineEntry[]) {
    const cache = new QueryClient()
    cache.setQueryData(key, entries)
    return {
      cache,
      entries: () => cache.getQueryData<TimelineEntry[]>(key),
      isStale: () => cache.getQueryState(key)?.isInvalidated,
    }
  }

  it.each([
    { when: 'is newer', held: 4, next: 5, content: 'c of the server' },
    { when: 'is older', held: 5, next: 4, content: 'c' },
    { when: 'is the same', held: 5, next: 5, content: 'c' },
    { when: 'meets a copy without a revision', held: undefined, next: 1, content: 'c of the server' },
    { when: 'has no revision itself', held: 4, next: undefined, content: 'c', asksAgain: true },
  ])('takes a copy that $when over or not', ({ held, next, content, asksAgain = false }) => {
    const { cache, entries, isStale } = hold(comment('c', 0, { revision: held, actor_name: 'Mira' }))
    applyCommentSnapshot(cache, 'i', stored('c', { revision: next }))
    applyCommentSnapshot(cache, 'i', stored('unknown', { revision: 9 }))
    expect(entries()).toEqual([expect.objectContaining({ id: 'c', content, actor_name: 'Mira' })])
    expect(isStale()).toBe(asksAgain)
  })

  it('adds a comment once, in its place, whichever tells of it first', () => {
    const { cache, entries } = hold(comment('a', 1), comment('c', 3))
    insertTimelineEntry(cache, 'i', comment('b', 2))
    insertTimelineEntry(cache, 'i', comment('b', 2))
    expect(entries()?.map(({ id }) => id)).toEqual(['a', 'b', 'c'])
  })

  it('counts reactions by revision, and each of them once', () => {
    const { cache, entries } = hold(comment('c', 0, { revision: 5 }))
    const added = { id: 'r', comment_id: 'c', emoji: '👍', actor_type: 'member', actor_id: 'ana' } as const
    const shown = () => [entries()?.[0]?.reactions?.length ?? 0, entries()?.[0]?.revision]
    applyCommentReaction(cache, 'i', { commentId: 'c', revision: 3, added })
    expect(shown()).toEqual([0, 5])
    applyCommentReaction(cache, 'i', { commentId: 'c', revision: 6, added })
    applyCommentReaction(cache, 'i', { commentId: 'c', revision: 6, added })
    expect(shown()).toEqual([1, 6])
    applyCommentReaction(cache, 'i', { commentId: 'c', revision: 7, removed: added })
    expect(shown()).toEqual([0, 7])
  })
})

it('lays a thread from before the timeline into it, and keeps the newer copy with its author', () => {
  const timeline = [comment('old', 1, { revision: 1, actor_name: 'Mira' }), comment('new', 9, { revision: 3 })]
  expect(mergeCommentThread(timeline, [])).toBe(timeline)
  const thread = [stored('old', { revision: 2, created_at: at(1) }), stored('new', { revision: 3 }), stored('first')]
  const merged = mergeCommentThread(timeline, thread)
  expect(merged.map(({ id, content }) => [id, content])).toEqual([
    ['first', 'first of the server'],
    ['old', 'old of the server'],
    ['new', 'new'],
  ])
  expect(merged[1]?.actor_name).toBe('Mira')
})

describe('the rows of a timeline', () => {
  const rowsOf = (timeline: TimelineEntry[], expanded: string[] = []) =>
    flattenGroups(buildTimelineView(timeline, [], new Map()).groups, new Set(expanded)).map((item) =>
      item.kind === 'activity-group'
        ? item.entries.map(({ id, coalesced_count: count = 1 }) => `${id}×${count}`)
        : `${item.kind} ${item.id}`,
    )

  it.each([
    { what: 'two changes within two minutes', entries: [activity('a', 0), activity('b', 90)], rows: [['b×2']] },
    { what: 'two with more time between', entries: [activity('a', 0), activity('b', 150)], rows: [['a×1', 'b×1']] },
    {
      what: 'changes around a comment',
      entries: [activity('a', 0), comment('c', 1), activity('b', 2)],
      rows: [['a×1'], 'comment c', ['b×1']],
    },
    {
      what: 'runs that ended hours apart',
      entries: [0, 9000, 20_000].map((time) => activity(`t${time}`, time, { action: 'task_completed' })),
      rows: [['t20000×3']],
    },
    {
      what: 'handoffs',
      entries: [activity('a', 0, { action: 'squad_handoff' }), activity('b', 1, { action: 'squad_handoff' })],
      rows: [['a×1', 'b×1']],
    },
    {
      what: 'a reply whose thread is not there',
      entries: [comment('lost', 0, { parent_id: 'gone' })],
      rows: ['comment lost'],
    },
    { what: 'a settled thread', entries: [comment('done', 0, { resolved_at: at(5) })], rows: ['resolved-bar done'] },
  ])('shows $what', ({ entries, rows }) => expect(rowsOf(entries)).toEqual(rows))

  it('keeps the list of a thread in which nothing changed', () => {
    const timeline = [comment('a', 0), comment('a1', 1, { parent_id: 'a' }), comment('b', 2)]
    const before = buildTimelineView(timeline, [], new Map()).threadReplies
    const reply = comment('b1', 3, { parent_id: 'b' })
    const after = buildTimelineView([...timeline, reply], [], before).threadReplies
    expect(after.get('a')).toBe(before.get('a'))
    expect(after.get('b')).toEqual([reply])
  })
})

describe('agent runs among comments', () => {
  const task = (id: string, seconds: number, fields: Partial<AgentTask> = {}): AgentTask => ({
    id,
    agent_id: 'fern',
    issue_id: 'i',
    status: 'running',
    created_at: at(seconds),
    ...fields,
  })
  const none: RunsByThread = new Map<string, CommentRun[]>()
  const ask = comment('ask', 0)
  const more = comment('more', 10, { parent_id: 'ask' })
  const answer = comment('answer', 60, { actor_type: 'agent', actor_id: 'fern', source_task_id: 't' })

  it('brings an answer that was posted at the top into the thread that it answers', () => {
    const run = task('t', 5, { trigger_comment_id: 'ask', status: 'completed' })
    const view = buildCommentRunView([run], [ask, answer], none)
    expect(view.timeline[1]).toMatchObject({ id: 'answer', parent_id: 'ask' })
    expect(view.timeline.map(hasOwnThread)).toEqual([false, true])
    expect(view.runs.get('ask')).toEqual([{ task: run, commentId: 'answer', anchorCommentId: 'ask', hasReply: true }])
    expect(buildCommentRunView([run], [ask, answer], view.runs).runs.get('ask')).toBe(view.runs.get('ask'))
  })

  it.each([
    { run: 'one that waits', fields: { status: 'queued', delivered_comment_ids: ['more'] }, anchor: 'ask' },
    { run: 'one that got both', fields: { delivered_comment_ids: ['ask', 'more'] }, anchor: 'more' },
    {
      run: 'one that retries another',
      fields: { trigger_comment_id: undefined, parent_task_id: 'first' },
      anchor: 'more',
    },
  ] as const)('puts $run at the comment that it answers', ({ fields, anchor }) => {
    const first = task('first', 1, { trigger_comment_id: 'more', status: 'failed', started_at: at(2) })
    const run = task('t', 20, { trigger_comment_id: 'ask', ...fields } as Partial<AgentTask>)
    const placed = buildCommentRunView([first, run], [ask, more], none).runs.get('ask')
    expect(placed?.find((one) => one.task.id === 't')?.anchorCommentId).toBe(anchor)
  })

  it('shows work where it was asked for, and quotes the question where others wrote in between', () => {
    const replies = [more, comment('late', 30, { parent_id: 'ask' })]
    const [run] = buildCommentRunView([task('t', 20, { trigger_comment_id: 'ask' })], [ask, ...replies], none).runs.get(
      'ask',
    )!
    const rows = orderVisibleThreadRows(ask, replies, [run!])
    expect(rows.map((row) => row.reply?.id ?? row.run?.task.id)).toEqual(['more', 't', 'late'])
    expect(rows[1]).toMatchObject({ replyTo: ask })
  })

  it.each([
    { question: 'What do you think?', answers: 'ask' }, // reaches both agents
    { question: '[@Fern](mention://agent/fern), what do you think?', answers: 'second' },
  ])('sends a reply to "$question" and two agents\' answers to $answers', ({ question, answers }) => {
    const asked = { ...ask, content: question }
    const second = { ...answer, id: 'second', actor_id: 'atlas', source_task_id: 'u' }
    const runs = [
      task('t', 5, { trigger_comment_id: 'ask', status: 'completed' }),
      task('u', 6, { trigger_comment_id: 'ask', status: 'completed', agent_id: 'atlas' }),
    ]
    const [root, ...replies] = buildCommentRunView(runs, [asked, answer, second], none).timeline
    expect(commentToAnswer(root!, replies, runs).id).toBe(answers)
  })

  it('leaves out runs that have nothing to tell', () => {
    const runs = [task('done', 1, { status: 'completed' }), task('q', 1, { kind: 'quick_create' }), task('works', 1)]
    const { standaloneRuns } = buildCommentRunView(runs, [], none)
    expect(standaloneRuns.map((run) => run.task.id)).toEqual(['works'])
  })
})

describe('settled threads', () => {
  const root = comment('root', 0)
  const reply = (id: string, fields: Partial<TimelineEntry>) => comment(id, 1, { parent_id: 'root', ...fields })

  it('are settled by their first comment before any reply, and by the latest reply otherwise', () => {
    const replies = [reply('a', { resolved_at: at(5) }), reply('b', { resolved_at: at(9) })]
    expect(deriveThreadResolution(root, replies)).toEqual({ kind: 'reply', resolutionId: 'b' })
    expect(deriveThreadResolution({ ...root, resolved_at: at(1) }, replies)).toEqual({ kind: 'root' })
    expect(resolvedThreadRootIds([root, ...replies, comment('open', 2)])).toEqual(['root'])
  })

  it('name each author once, and nobody whose only comment was deleted', () => {
    const gone = reply('gone', { actor_id: 'tomas', deleted_at: at(2) })
    expect(distinctAuthors([root, gone, reply('again', {})])).toEqual([root])
  })
})
