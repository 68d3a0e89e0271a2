import { resolveThreadSlashTargetIds } from '@quorvel/core/issues/timeline/slash-targets.ts'
import type { TimelineEntry, TriggerOutcome } from '@quorvel/core/types/comment.ts'
import type { Call } from '../engine/call.ts'
import { memberships } from '../engine/people.ts'
import { agents } from '../families/agents.ts'
import { squads } from '../families/squads.ts'
import { mayStart, queueRun, workerOf } from '../runs/runs.ts'
import { toTask } from '../runs/task.ts'
import { commentsOf, type StoredComment } from './comment.ts'
import type { StoredIssue } from './issue.ts'
import { followers, notify, subscribe } from './notices.ts'
import { isFinished } from './show.ts'

interface Mention {
  type: string
  id: string
}

/** Returns the people, agents, squads and "everyone" that a text mentions. */
export const mentionsIn = (content: string): Mention[] =>
  [...content.matchAll(/\]\(mention:\/\/(\w+)\/([^)\s]+)\)/g)].map(([, type = '', id = '']) => ({ type, id }))

interface BlockedMention extends Mention {
  reason: 'target_unavailable' | 'invocation_not_allowed'
}

export interface CommentTarget {
  agentId: string
  source: 'issue_assignee' | 'mention_agent' | 'mention_squad_leader' | 'thread'
  target: Mention
  squadId?: string
}

/** A comment that starts with "/note" wakes no agents. */
const isNote = (content: string) => /^\s*\/note(\s|$)/.test(content)

/**
 * Returns the agents that take part in the thread of a reply. Returns undefined if there are none, so that the
 * issue's assignee responds. The client uses the same rule for its preview.
 */
function ownersOfThread(call: Call, issue: StoredIssue, parentId: string | undefined): string[] | undefined {
  if (!parentId) return undefined
  const timeline = commentsOf(call, issue.id).map(
    ({ author_type: actor_type, author_id: actor_id, ...comment }): TimelineEntry => ({
      ...comment,
      type: 'comment',
      actor_type,
      actor_id,
    }),
  )
  const tasks = call.store.db.all('SELECT * FROM tasks WHERE issue_id = ?', [issue.id]).map(toTask)
  const known = new Map(squads.list(call.store, { workspaceId: call.workspace.id }).map((squad) => [squad.id, squad]))
  return resolveThreadSlashTargetIds(parentId, timeline, tasks, known)
}

interface EditedOrReply {
  /** The text before the edit, if the comment was edited. */
  before?: string | undefined
  parentId?: string | undefined
}

/**
 * Returns the agents that a comment starts: the mentioned agents and squads or, without mentions, those of its
 * thread or the issue's assignee. Comments that mention only people start none. An agent's comment starts only the
 * agents that it mentions, to avoid endless conversations. An edit starts only newly mentioned ones.
 */
export function wakes(
  call: Call,
  issue: StoredIssue,
  content: string,
  { before, parentId }: EditedOrReply = {},
): { targets: CommentTarget[]; blocked: BlockedMention[] } {
  if (isNote(content)) return { targets: [], blocked: [] }
  const known = mentionsIn(before ?? '').map(({ id }) => id)
  const named = mentionsIn(content).filter(
    ({ type, id }) => (type === 'agent' || type === 'squad') && !known.includes(id),
  )
  const targets: CommentTarget[] = []
  const blocked: BlockedMention[] = []
  for (const target of named) {
    const worker = workerOf(call, target.type, target.id)
    const own = (target.type === 'squad' ? squads : agents).find(call.store, target.id)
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
  const isForPeople = mentionsIn(content).some(({ type }) => type === 'member' || type === 'all')
  const answers = before === undefined && named.length === 0 && !isForPeople && call.actor.type === 'member'
  const owners = answers ? ownersOfThread(call, issue, parentId) : undefined
  for (const agentId of owners ?? [])
    if (agents.find(call.store, agentId) && mayStart(call, agentId))
      targets.push({ agentId, source: 'thread', target: { type: 'agent', id: agentId } })
  if (answers && !owners && !isFinished(issue) && assignee && mayStart(call, assignee.agentId))
    targets.push({
      agentId: assignee.agentId,
      source: 'issue_assignee',
      target: { type: issue.assignee_type ?? '', id: issue.assignee_id ?? '' },
      ...(assignee.squadId && { squadId: assignee.squadId }),
    })
  return {
    targets: targets.filter(({ agentId }, index) => targets.findIndex((one) => one.agentId === agentId) === index),
    blocked,
  }
}

function peopleIn({ store, workspace }: Call, content: string): string[] {
  const named = mentionsIn(content)
  return named.some(({ type }) => type === 'all')
    ? memberships.list(store, { workspaceId: workspace.id }).map(({ owner_id }) => owner_id)
    : named.filter(({ type }) => type === 'member').map(({ id }) => id)
}

const excerpt = (content: string) => content.replaceAll(/\[(@?[^\]]*)\]\(mention:[^)]*\)/g, '$1').slice(0, 280)

interface MentioningText {
  content: string
  /** The text before an edit. The people in it have been notified already. */
  before?: string | null
  details?: Record<string, unknown>
}

/** Notifies the people whom a comment or description mentions. Returns their ids. */
export function notifyMentioned(
  call: Call,
  issue: StoredIssue,
  { content, before, details }: MentioningText,
): string[] {
  const known = peopleIn(call, before ?? '')
  const mentioned = peopleIn(call, content).filter((id) => !known.includes(id))
  notify(call, issue, mentioned, { type: 'mentioned', details, body: excerpt(content) })
  for (const id of mentioned) subscribe(call, issue, { type: 'member', id }, 'mentioned')
  return mentioned
}

export function notifyOfComment(call: Call, issue: StoredIssue, { id, content }: StoredComment) {
  const details = { comment_id: id }
  const mentioned = notifyMentioned(call, issue, { content, details })
  const others = followers(call, issue.id).filter((userId) => !mentioned.includes(userId))
  notify(call, issue, others, { type: 'new_comment', details, body: excerpt(content) })
}

export function wake(
  call: Call,
  issue: StoredIssue,
  comment: StoredComment,
  suppressed: string[],
  before?: string,
): TriggerOutcome[] {
  const { targets, blocked } = wakes(call, issue, comment.content, { before, parentId: comment.parent_id })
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
