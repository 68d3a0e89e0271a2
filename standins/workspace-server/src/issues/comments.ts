/*
 * Stores an issue's comments and carries out what people and agents do with them: write, edit,
 * delete, resolve and react. Writing, editing, deleting and resolving first raise the issue's
 * revision, because the news of the change carries that number. New and edited text then goes
 * through wakes, which picks the agents it concerns, and wake, which queues their runs and reports
 * the outcomes. Reactions live in their own table, but still raise the revisions of the comment
 * and its issue, so that clients hear of them. Most of these steps run inside one store.commit.
 */
import type { Comment, CommentReaction, TriggerOutcome } from '@quorvel/core/types/comment.ts'
import { atLeast, type Call } from '../engine/call.ts'
import type { Row } from '../engine/database.ts'
import { memberships } from '../engine/people.ts'
import type { Collection, Stored } from '../engine/records.ts'
import { forbidden, gone, refuse } from '../engine/refusal.ts'
import { change, insert, type News, remove } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { squads } from '../families/squads.ts'
import { cancelRuns, mayStart, queueRun, workerOf } from '../runs/runs.ts'
import { receiptsOf, steerRuns } from '../runs/supplements.ts'
import { bindFiles, filesOf, showFile } from '../files/files.ts'
import { findIssue, issues, noteChange, type StoredIssue } from './issue.ts'
import { followers, notify, subscribe } from './notices.ts'
import { isFinished, reactionsOf } from './show.ts'

export interface StoredComment extends Stored {
  workspace_id: string
  issue_id: string
  type: string
  author_type: Comment['author_type']
  author_id: string
  content: string
  source_task_id?: string
  resolved_at?: string
  resolved_by_type?: Comment['author_type']
  resolved_by_id?: string
  /** Set on one that is kept, without its text, for its replies. */
  deleted_at?: string
}

const columns = [
  'id',
  'workspace_id',
  'issue_id',
  'parent_id',
  'type',
  'author_type',
  'author_id',
  'content',
  'source_task_id',
  'resolved_at',
  'resolved_by_type',
  'resolved_by_id',
  'deleted_at',
  'revision',
  'created_at',
  'updated_at',
] as const

/**
 * Turns null columns into absent fields, which lets the code below write `if (held.deleted_at)`.
 * valuesOf does the reverse, so a comment can be read, changed and written back without loss.
 */
const toComment = (row: Row): StoredComment =>
  Object.fromEntries(
    Object.entries(row).filter(([field, value]) => field !== 'seq' && value !== null),
  ) as unknown as StoredComment

const valuesOf = (comment: StoredComment) => columns.map((column) => (comment[column] as string | undefined) ?? null)

export const comments: Collection<StoredComment> = {
  noun: 'comment',
  find(store, id) {
    const row = store.db.get('SELECT * FROM comments WHERE id = ?', [id])
    return row && toComment(row)
  },
  insert(store, comment) {
    // Builds one placeholder for each column: a first `?` and fifteen more for the sixteen names.
    // A new column therefore needs only its entry in `columns`, besides the table and the type.
    store.db.run(
      `INSERT INTO comments (${columns.join(', ')}) VALUES (?${', ?'.repeat(columns.length - 1)})`,
      valuesOf(comment),
    )
    // Shares its key with the comment through seq, which exists only once the row above is
    // inserted.
    store.db.run('INSERT INTO comment_texts (rowid, content) SELECT seq, content FROM comments WHERE id = ?', [
      comment.id,
    ])
    noteChange(store, 'comment', comment)
  },
  update(store, comment) {
    store.db.run(`UPDATE comments SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`, [
      ...valuesOf(comment),
      comment.id,
    ])
    store.db.run('UPDATE comment_texts SET content = ? WHERE rowid = (SELECT seq FROM comments WHERE id = ?)', [
      comment.content,
      comment.id,
    ])
    noteChange(store, 'comment', comment)
  },
  remove(store, comment) {
    // Goes first, since the seq it needs can no longer be looked up after the comment is gone.
    store.db.run('DELETE FROM comment_texts WHERE rowid = (SELECT seq FROM comments WHERE id = ?)', [comment.id])
    store.db.run('DELETE FROM reactions WHERE subject_id = ?', [comment.id])
    store.db.run(`DELETE FROM links WHERE kind = 'supplement' AND from_id = ?`, [comment.id])
    store.db.run('DELETE FROM comments WHERE id = ?', [comment.id])
    noteChange(store, 'comment', comment, true)
  },
}

export const showComment = (call: Pick<Call, 'store'>, comment: StoredComment): Comment => ({
  ...comment,
  reactions: reactionsOf(call, comment.id).map((reaction) => ({ ...reaction, comment_id: comment.id })),
  attachments: filesOf(call.store, 'comment_id', comment.id).map((file) => showFile(call.store, file)),
  supplements: receiptsOf(call.store, comment.id),
})

/** A comment and the issue it belongs to, where the caller may see both. */
export function findComment(call: Call, id: string): { comment: StoredComment; issue: StoredIssue } {
  const comment = comments.find(call.store, id)
  return comment ? { comment, issue: findIssue(call, comment.issue_id) } : gone('comment')
}

export const commentsOf = (call: Pick<Call, 'store'>, issueId: string): StoredComment[] =>
  call.store.db
    .all('SELECT * FROM comments WHERE issue_id = ? ORDER BY created_at, seq', [issueId])
    .map((row) => toComment(row))

/** The comment at the top of the thread, and everything under it. */
export function threadOf(call: Pick<Call, 'store'>, id: string): StoredComment[] {
  const { db } = call.store
  // The recursive part adds the parent of each row found so far, until a row has no parent. UNION
  // instead of UNION ALL skips repeats, so a loop of parents can't run for ever; it yields no
  // root, and the walk down then starts from the given id.
  const root = db.get<{ id: string }>(
    `WITH RECURSIVE up(id, parent_id) AS (SELECT id, parent_id FROM comments WHERE id = ?
     UNION SELECT comments.id, comments.parent_id FROM comments JOIN up ON comments.id = up.parent_id)
     SELECT id FROM up WHERE parent_id IS NULL`,
    [id],
  )
  return db
    .all(
      `WITH RECURSIVE down(id) AS (SELECT ? UNION SELECT comments.id FROM comments JOIN down ON parent_id = down.id)
       SELECT comments.* FROM comments JOIN down USING (id) ORDER BY created_at, seq`,
      [root?.id ?? id],
    )
    .map((row) => toComment(row))
}

/** A comment is news of its issue, too: it raises the issue's revision, which the frame carries. */
function raiseIssue(call: Call, issue: StoredIssue, isNews: boolean): number {
  // The new revision is returned because callers put it into their news. Only a new comment counts
  // as news and moves the issue's updated_at and last_activity_at; an edit, a deletion or a
  // reaction hands back the old updated_at, so the issue doesn't look freshly changed.
  const now = call.store.now()
  return change(call, issues, issue.id, {
    always: true,
    fields: ({ updated_at }) => (isNews ? { updated_at: now, last_activity_at: now } : { updated_at }),
  }).revision
}

/**
 * Takes the issue and its revision first and the comment later, because the comment's final state
 * is known only once it is written. showComment runs at that point, so reactions, files and
 * receipts are read from the store as they then are.
 */
const commentNews =
  (call: Call, type: string, issue: StoredIssue, revision: number) =>
  (comment: StoredComment): News[] => [
    {
      type: `comment:${type}`,
      payload: { comment: showComment(call, comment), issue_revision: revision },
      projectId: issue.project_id,
    },
  ]

interface Mention {
  type: string
  id: string
}

/** The links of a text that name people, agents, squads or everyone. */
export const mentionsIn = (content: string): Mention[] =>
  [...content.matchAll(/\]\(mention:\/\/(\w+)\/([^)\s]+)\)/g)].map(([, type = '', id = '']) => ({ type, id }))

interface BlockedMention extends Mention {
  reason: 'target_unavailable' | 'invocation_not_allowed'
}

export interface CommentTarget {
  agentId: string
  source: 'issue_assignee' | 'mention_agent' | 'mention_squad_leader'
  target: Mention
  squadId?: string
}

/** A comment that begins like this is for people. */
const isNote = (content: string) => /^\s*\/note(\s|$)/.test(content)

/**
 * Whom a comment wakes: the agents and squads it names, or else the one that has the issue. An agent's own words wake only
 * whom they name, or two agents would talk for ever. An edit wakes only those whom the text `before` did not name.
 */
export function wakes(
  call: Call,
  issue: StoredIssue,
  content: string,
  before?: string,
): { targets: CommentTarget[]; blocked: BlockedMention[] } {
  if (isNote(content)) return { targets: [], blocked: [] }
  // Compared by id alone. If the old text named a1 and the new one names a1 and a2, only a2 is
  // left to wake.
  const known = mentionsIn(before ?? '').map(({ id }) => id)
  const named = mentionsIn(content).filter(
    ({ type, id }) => (type === 'agent' || type === 'squad') && !known.includes(id),
  )
  const targets: CommentTarget[] = []
  const blocked: BlockedMention[] = []
  for (const target of named) {
    // A squad is answered for by one agent, whose id comes back as agentId together with the
    // squadId.
    const worker = workerOf(call, target.type, target.id)
    const own = (target.type === 'squad' ? squads : agents).find(call.store, target.id)
    // An id that leads to nothing and one from another workspace get the same reason, so the
    // writer can't tell them apart. This is checked before the right to start the agent, which
    // would otherwise reveal that it exists.
    if (!worker || own?.workspace_id !== call.workspace.id) blocked.push({ ...target, reason: 'target_unavailable' })
    else if (!mayStart(call, worker.agentId)) blocked.push({ ...target, reason: 'invocation_not_allowed' })
    else
      targets.push({
        agentId: worker.agentId,
        source: worker.squadId ? 'mention_squad_leader' : 'mention_agent',
        target,
        ...(worker.squadId && { squadId: worker.squadId }),
      })
  }
  const assignee = workerOf(call, issue.assignee_type, issue.assignee_id)
  // The assignee is a fallback for a member's new comment on an unfinished issue. `Done yet?`
  // wakes it, but the same words from an agent or in an edit don't. A mention of a person leaves
  // `named` empty, so the assignee is still woken; a blocked agent or squad counts as named, so it
  // isn't. An edit of an empty text passes '' as `before`, which is not undefined and still counts
  // as an edit.
  const answers = before === undefined && named.length === 0 && call.actor.type === 'member' && !isFinished(issue)
  if (answers && assignee && mayStart(call, assignee.agentId))
    targets.push({
      agentId: assignee.agentId,
      source: 'issue_assignee',
      target: { type: issue.assignee_type ?? '', id: issue.assignee_id ?? '' },
      ...(assignee.squadId && { squadId: assignee.squadId }),
    })
  // Keeps the first target for each agent. If a text names agent a1 and then a squad that a1
  // answers for, a1 is woken once, as itself and not for the squad.
  return {
    targets: targets.filter(({ agentId }, index) => targets.findIndex((one) => one.agentId === agentId) === index),
    blocked,
  }
}

export interface CommentInput {
  content: string
  type?: string
  parent_id?: string
  source_task_id?: string
  suppress_agent_ids?: string[]
  /** Runs that are to read it while they work. */
  steer_task_ids?: string[]
  attachment_ids?: string[]
}

export function createComment(call: Call, reference: string, input: CommentInput): Comment {
  const { store, workspace, actor } = call
  return store.commit(() => {
    const issue = findIssue(call, reference)
    const { content, parent_id, source_task_id, suppress_agent_ids = [], steer_task_ids = [] } = input
    const parent = parent_id ? comments.find(store, parent_id) : undefined
    // Covers both a parent that isn't found and one that belongs to another issue: either way the
    // issue ids differ. Without this a thread could spread over two issues.
    if (parent_id && parent?.issue_id !== issue.id)
      refuse(422, 'The comment you answer does not exist any more.', { code: 'unknown_parent' })
    const issue_revision = raiseIssue(call, issue, true)
    // The id is made before the comment is, so that files and steered runs can be tied to it
    // first. The news built by insert then already shows the attachments and receipts.
    const id = store.newId()
    bindFiles(call, issue, input.attachment_ids, id)
    const steered = steerRuns(call, issue, id, steer_task_ids)
    const comment = insert<StoredComment>(
      call,
      comments,
      {
        id,
        workspace_id: workspace.id,
        issue_id: issue.id,
        type: input.type ?? 'comment',
        author_type: actor.type,
        author_id: actor.id,
        content,
        ...(parent_id && { parent_id }),
        ...(source_task_id && { source_task_id }),
      },
      (created) => commentNews(call, 'created', issue, issue_revision)(created),
    )
    subscribe(call, issue, actor, 'commenter')
    notifyOf(call, issue, comment)
    // Runs that are steered with this comment already get to read it, so what steerRuns returns is
    // added to the agents that are not to be woken.
    const trigger_outcomes = wake(call, issue, comment, [...suppress_agent_ids, ...steered])
    return { ...showComment(call, comment), issue_revision, trigger_outcomes }
  })
}

function notifyOf(call: Call, issue: StoredIssue, comment: StoredComment) {
  const { store, workspace } = call
  const named = mentionsIn(comment.content)
  // A mention of type `all` stands for every member of the workspace and makes the single names
  // superfluous.
  const everyone = named.some(({ type }) => type === 'all')
  const mentioned = everyone
    ? memberships.list(store, { workspaceId: workspace.id }).map(({ owner_id }) => owner_id)
    : named.filter(({ type }) => type === 'member').map(({ id }) => id)
  const details = { comment_id: comment.id }
  const body = comment.content.replaceAll(/\[(@?[^\]]*)\]\(mention:[^)]*\)/g, '$1').slice(0, 280)
  notify(call, issue, mentioned, { type: 'mentioned', details, body })
  // Leaves out whoever was mentioned, so one comment doesn't bring the same person two notices.
  const others = followers(call, issue.id).filter((id) => !mentioned.includes(id))
  notify(call, issue, others, { type: 'new_comment', details, body })
  for (const id of mentioned) subscribe(call, issue, { type: 'member', id }, 'mentioned')
}

function wake(
  call: Call,
  issue: StoredIssue,
  comment: StoredComment,
  suppressed: string[],
  before?: string,
): TriggerOutcome[] {
  const { targets, blocked } = wakes(call, issue, comment.content, before)
  // Suppressed agents are dropped without an outcome. Blocked mentions are reported even so, which
  // lets the writer see why nobody started. `coalesced` means that queueRun made no new run for
  // this agent.
  return [
    ...targets
      .filter(({ agentId }) => !suppressed.includes(agentId))
      .map(({ agentId, target, squadId }) => {
        const { isNew } = queueRun(call, {
          agentId,
          issue,
          source: 'comment',
          trigger_comment_id: comment.id,
          trigger_summary: comment.content.slice(0, 200),
          ...(squadId && { squad_id: squadId, is_leader_task: true }),
        })
        return { target_type: target.type, target_id: target.id, status: isNew ? 'queued' : 'coalesced' }
      }),
    ...blocked.map(({ type, id, reason }) => ({
      target_type: type,
      target_id: id,
      status: 'blocked',
      reason_code: reason,
    })),
  ]
}

const isAuthor = ({ actor }: Call, { author_type, author_id }: StoredComment) =>
  author_type === actor.type && author_id === actor.id

export interface CommentEdit {
  content: string
  content_base?: string
  expected_revision?: number
  suppress_agent_ids?: string[]
  attachment_ids?: string[]
}

export function editComment(call: Call, id: string, edit: CommentEdit): Comment {
  return call.store.commit(() => {
    const { comment: held, issue } = findComment(call, id)
    // A deleted comment that is kept for its replies still has a row, so it has to be turned away
    // here. Otherwise an edit would give it text again.
    if (held.deleted_at) return gone('comment')
    const issue_revision = raiseIssue(call, issue, false)
    // Files are bound before `change` checks the author through `may`, hence the check of its own
    // here.
    if (isAuthor(call, held)) bindFiles(call, issue, edit.attachment_ids, id)
    const comment = change(call, comments, id, {
      may: (stored) => isAuthor(call, stored),
      expected: {
        ...(edit.content_base !== undefined && { content: edit.content_base }),
        ...(edit.expected_revision !== undefined && { revision: edit.expected_revision }),
      },
      fields: () => ({ content: edit.content }),
      show: (current) => showComment(call, current),
      announce: (next) => commentNews(call, 'updated', issue, issue_revision)(next),
    })
    // `held` was read before the change, so its content is the old text. Passing it makes this
    // count as an edit: only newly named agents and squads wake, and never the assignee.
    const trigger_outcomes = wake(call, issue, comment, edit.suppress_agent_ids ?? [], held.content)
    return { ...showComment(call, comment), issue_revision, trigger_outcomes }
  })
}

/** With its replies, or, where they are to stay, as an empty place above them. */
export function deleteComment(call: Call, id: string, keepReplies: boolean): void {
  const { store } = call
  store.commit(() => {
    const { comment, issue } = findComment(call, id)
    // Authors may delete their own comments; for those of others it takes at least an admin.
    if (!isAuthor(call, comment) && !atLeast(call, 'admin')) forbidden('delete this comment')
    // Only runs still waiting in the queue are cancelled; one that has left it is not touched
    // here.
    for (const task of store.db.all<{ id: string }>(
      `SELECT id FROM tasks WHERE status = 'queued' AND document ->> 'trigger_comment_id' = ?`,
      [id],
    ))
      cancelRuns(call, { taskId: task.id }, { cancelled_by_comment_change: true })
    const issue_revision = raiseIssue(call, issue, false)
    // threadOf returns the whole thread, from the top, so it is narrowed down to direct replies.
    // For A, B under A and C under B, deleting B finds just C.
    const replies = threadOf(call, id).filter(({ parent_id }) => parent_id === id)
    if (keepReplies && replies.length > 0) {
      store.db.run('DELETE FROM reactions WHERE subject_id = ?', [id])
      change(call, comments, id, {
        fields: () => ({ content: '', deleted_at: store.now(), resolved_at: undefined }),
        announce: (next) => commentNews(call, 'updated', issue, issue_revision)(next),
      })
      return
    }
    // Starts with the comment itself, so the list is never empty and a comment without replies
    // takes the same path.
    const under = store.db.all<{ id: string }>(
      `WITH RECURSIVE down(id) AS (SELECT ? UNION SELECT comments.id FROM comments JOIN down ON parent_id = down.id)
       SELECT id FROM down`,
      [id],
    )
    for (const one of under)
      remove(call, comments, one.id, {
        // One message for the comment that was asked for stands for everything under it; the
        // replies go without news of their own.
        announce: () =>
          one.id === id
            ? [
                {
                  type: 'comment:deleted',
                  payload: { comment_id: id, issue_id: issue.id, issue_revision },
                  projectId: issue.project_id,
                },
              ]
            : [],
      })
  })
}

/** For what is known of a comment besides its text: tells it anew, without making it look edited. */
export function touchComment(call: Call, id: string): void {
  const { issue } = findComment(call, id)
  const issue_revision = raiseIssue(call, issue, false)
  change(call, comments, id, {
    always: true,
    // Hands back the time it was given, so nothing visible changes. `always` is there because a
    // change without a difference is exactly what is wanted.
    fields: ({ updated_at }) => ({ updated_at }),
    announce: (next) => commentNews(call, 'updated', issue, issue_revision)(next),
  })
}

export function resolveComment(call: Call, id: string, resolved: boolean): Comment {
  return call.store.commit(() => {
    const { issue } = findComment(call, id)
    const issue_revision = raiseIssue(call, issue, false)
    const comment = change(call, comments, id, {
      // Who resolved it is stored and cleared together with the time. The undefined fields reach
      // the table as null through valuesOf.
      fields: () =>
        resolved
          ? { resolved_at: call.store.now(), resolved_by_type: call.actor.type, resolved_by_id: call.actor.id }
          : { resolved_at: undefined, resolved_by_type: undefined, resolved_by_id: undefined },
      announce: (next) => commentNews(call, resolved ? 'resolved' : 'unresolved', issue, issue_revision)(next),
    })
    return showComment(call, comment)
  })
}

export function reactToComment(call: Call, id: string, emoji: string, on: boolean): CommentReaction | undefined {
  const { store, actor } = call
  if (!emoji) refuse(400, 'Choose an emoji.', { code: 'invalid_field', field: 'emoji' })
  return store.commit(() => {
    const { issue, comment } = findComment(call, id)
    // In the order of the placeholders of both statements below.
    const same = [id, actor.type, actor.id, emoji]
    // Holds the number of rows touched. Adding a reaction that is already there, or removing one
    // that isn't, gives 0.
    const changed = on
      ? store.db.run(
          'INSERT OR IGNORE INTO reactions (subject_id, actor_type, actor_id, emoji, id, created_at) VALUES (?, ?, ?, ?, ?, ?)',
          [...same, store.newId(), store.now()],
        )
      : store.db.run(
          'DELETE FROM reactions WHERE subject_id = ? AND actor_type = ? AND actor_id = ? AND emoji = ?',
          same,
        )
    // Read after the write, so a repeated reaction returns the one already stored, with its first
    // id and time.
    const found = reactionsOf(call, id).find((one) => one.emoji === emoji && one.actor_id === actor.id)
    const reaction = found && { ...found, comment_id: id }
    // Without this a repeated click would raise revisions and send news and notices for nothing.
    if (changed > 0) {
      raiseIssue(call, issue, false)
      change(call, comments, id, {
        always: true,
        fields: ({ updated_at }) => ({ updated_at }),
        // An added reaction is sent whole. A removed one has no row left to show, so the message
        // names it by comment, emoji and actor.
        announce: ({ revision }) => [
          {
            type: on ? 'reaction:added' : 'reaction:removed',
            payload: {
              issue_id: issue.id,
              comment_revision: revision,
              ...(on ? { reaction } : { comment_id: id, emoji, actor_type: actor.type, actor_id: actor.id }),
            },
            projectId: issue.project_id,
          },
        ],
      })
      const { author_type, author_id } = comment
      if (on && author_type === 'member')
        notify(call, issue, [author_id], { type: 'reaction_added', details: { emoji, comment_id: id } })
    }
    return reaction
  })
}
