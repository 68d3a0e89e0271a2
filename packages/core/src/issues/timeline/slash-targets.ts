/*
 * Works out which agents a comment would reach, and from them the skills to offer while it is
 * being written. Mentions in the document come first, then the thread being answered, then the
 * issue's assignee. Throughout, an empty list means that no agent is reached and ends the search,
 * while undefined lets it go on to the assignee. The same thread rules decide which comment a
 * reply at the end of a thread should answer.
 */
import { canAssignAgentToIssue } from '../../agents/permissions.ts'
import type { Agent, AgentSkill, Squad } from '../../types/agent.ts'
import type { TimelineEntry } from '../../types/comment.ts'
import type { Issue } from '../../types/issue.ts'
import type { AgentTask } from '../../types/task.ts'
import type { Member } from '../../types/workspace.ts'
import { findThreadRoot, isDeletedComment } from '../mutations/comment-threads.ts'
import { parseMentions } from './comment-mentions.ts'
import { hasOwnThread } from './comment-runs.ts'

type SquadsById = ReadonlyMap<string, Pick<Squad, 'archived_at' | 'leader_id'>>

/**
 * A squad is reached through its leader. An unknown or archived squad, or one without a leader,
 * gives an empty list, which callers treat as a final answer.
 */
const leaderOf = (squadsById: SquadsById, id: string | null | undefined): string[] => {
  const squad = id ? squadsById.get(id) : undefined
  return squad && !squad.archived_at && squad.leader_id ? [squad.leader_id] : []
}

/**
 * The agents that receive a reply without mentions. Undefined if the thread doesn't determine any, so that the issue's
 * assignee receives it. An empty list means that no agent does.
 */
export function resolveThreadSlashTargetIds(
  parentId: string,
  timeline: readonly TimelineEntry[] | undefined,
  tasks: readonly AgentTask[] | undefined,
  squadsById: SquadsById,
): string[] | undefined {
  if (!timeline) return undefined
  const comments = new Map(timeline.filter(({ type }) => type === 'comment').map((entry) => [entry.id, entry]))
  const parent = comments.get(parentId)
  // Must be an empty list: undefined would offer the assignee's skills for a reply to a deleted or
  // unknown comment.
  if (!parent || isDeletedComment(parent)) return []
  if (parent.actor_type === 'agent') return parent.actor_id ? [parent.actor_id] : []

  const root = findThreadRoot(comments, parentId)
  if (root?.actor_type === 'member') {
    // Only the first agent or squad named in the root counts, and mentions of people before it are
    // skipped. An archived squad found here still ends the search, with no target.
    const named = parseMentions(root.content ?? '').find(({ type }) => type === 'agent' || type === 'squad')
    if (named) return named.type === 'agent' ? [named.id] : leaderOf(squadsById, named.id)
    // A root can start a run directly or be coalesced into a run that another comment triggered,
    // so both fields are checked.
    const started = (tasks ?? []).filter(
      ({ trigger_comment_id, coalesced_comment_ids = [] }) =>
        trigger_comment_id === root.id || coalesced_comment_ids.includes(root.id),
    )
    // Looks at the whole thread, not only at direct replies to the root. Roots are compared by
    // identity, which works because both lookups use the same map.
    const answers = [...comments.values()].filter(
      ({ id, actor_type }) => actor_type === 'agent' && findThreadRoot(comments, id) === root,
    )
    // The same agent can appear twice here, as the owner of a run and as an author.
    // resolveIssueSlashSkills removes such duplicates.
    const owners = [...started.map(({ agent_id }) => agent_id), ...answers.map(({ actor_id }) => actor_id)]
    if (owners.length > 0) return owners
  }
  // A person's comment in a thread without agents addresses nobody. Other kinds of authors leave
  // the choice to the assignee.
  return parent.actor_type === 'member' ? [] : undefined
}

/**
 * Returns the comment to which a reply at the end of a thread is sent. This is the thread's first comment. But if a reply to that
 * wouldn't reach the agent whose answer was last moved into the thread, it is that answer.
 */
export function commentToAnswer(
  root: TimelineEntry,
  replies: readonly TimelineEntry[],
  tasks: readonly AgentTask[],
): TimelineEntry {
  const answer = replies.findLast((reply) => hasOwnThread(reply) && !isDeletedComment(reply))
  if (!answer?.actor_id) return root
  // Answers with their own thread are left out, because otherwise they would count as answers to
  // the root and make it seem to reach their author.
  const timeline = [root, ...replies.filter((reply) => !hasOwnThread(reply))]
  // No squads are passed, so a root that names a squad first reaches nobody here, and the moved
  // answer is chosen.
  const reached = resolveThreadSlashTargetIds(root.id, timeline, tasks, new Map())
  return reached?.includes(answer.actor_id) ? root : answer
}

interface DocumentWithMentions {
  descendants: (visit: (node: { type: { name: string }; attrs: Record<string, unknown> }) => void) => void
}

interface SlashContext {
  issue: Pick<Issue, 'assignee_type' | 'assignee_id'> | undefined
  agents: readonly Agent[]
  squads: readonly Squad[]
  members: readonly Pick<Member, 'user_id' | 'role'>[]
  userId: string | null
  parentId?: string | undefined
  targetMissing?: boolean
  timeline: readonly TimelineEntry[] | undefined
  tasks: readonly AgentTask[] | undefined
}

/** The enabled skills of several agents, each skill once. */
export function skillsOf(agents: readonly Pick<Agent, 'skills'>[]): AgentSkill[] {
  const skills = new Map<string, AgentSkill>()
  // With a skill shared by two agents, the copy of the first agent is kept. A skill without the
  // enabled field counts as enabled.
  for (const agent of agents)
    for (const skill of agent.skills ?? [])
      if (skill.enabled !== false && !skills.has(skill.id)) skills.set(skill.id, skill)
  return [...skills.values()]
}

/**
 * The skills offered for a comment, read from the editor's document, because the server's preview lags behind typing.
 */
export function resolveIssueSlashSkills(doc: DocumentWithMentions, context: SlashContext): AgentSkill[] {
  const { issue, agents, members, userId, parentId, timeline, tasks } = context
  if (context.targetMissing) return []
  const squadsById = new Map(context.squads.map((squad) => [squad.id, squad]))
  const named: string[] = []
  // Kept apart from the list of ids, because a mention of an archived squad adds no id but must
  // still prevent the fallback to the thread or assignee.
  let namesAgents = false
  let namesPeople = false
  doc.descendants(({ type: { name }, attrs: { type, id } }) => {
    if (name !== 'mention' || typeof id !== 'string' || !id) return
    if (type === 'member' || type === 'all') namesPeople = true
    else if (type === 'agent' || type === 'squad') {
      namesAgents = true
      named.push(...(type === 'agent' ? [id] : leaderOf(squadsById, id)))
    }
  })

  const assignee = () =>
    issue?.assignee_type === 'agent' && issue.assignee_id
      ? [issue.assignee_id]
      : issue?.assignee_type === 'squad'
        ? leaderOf(squadsById, issue.assignee_id)
        : []
  // The fallback uses ?? so that an empty list from the thread is kept and only undefined leads to
  // the assignee.
  const unnamed = () =>
    (parentId ? resolveThreadSlashTargetIds(parentId, timeline, tasks, squadsById) : undefined) ?? assignee()
  // Agents win over people: with a person and otis mentioned, the target is otis. With only people
  // mentioned, the target list is empty, even on an agent's issue.
  const targets = namesAgents ? named : namesPeople ? [] : unnamed()

  const role = members.find(({ user_id }) => user_id === userId)?.role ?? null
  return skillsOf(
    [...new Set(targets)].flatMap((id) => {
      // Ids from old mentions or tasks may match no loaded agent, and these are dropped along with
      // archived ones, those without a runtime and those that the user may not assign.
      const agent = agents.find((one) => one.id === id)
      const isReachable =
        agent && !agent.archived_at && agent.runtime_id && canAssignAgentToIssue(agent, { userId, role }).allowed
      return isReachable ? [agent] : []
    }),
  )
}
