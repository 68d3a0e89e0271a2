/*
 * Answers what the members of a squad are doing and which brief each of its agents gets. The
 * status route reads runs, issues and activities for each member and hides issues that the caller
 * can't see. The brief routes first go through managed, which finds the squad and refuses callers
 * who may not manage it. Saving a brief writes it into the squad record and then builds the reply
 * from the changed squad with the same function that serves the list.
 */
import type { SquadBrief, SquadMemberStatus } from '@quorvel/core/types/agent.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { readFields, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { canSee, sightOfCall } from '../engine/people.ts'
import { forbidden, gone } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { change } from '../engine/write.ts'
import { identifierOf } from '../issues/issue.ts'
import { agents } from './agents.ts'
import { mayManageSquad, squads, type StoredSquad } from './squads.ts'

/**
 * An issue row together with the status of the run that brought it here. For a person's issues the
 * query fills in 'running' as a constant.
 */
interface ActiveIssue {
  id: string
  number: number
  title: string
  status: string
  project_id: string | null
  task_status: string
}

/** Returns what a member is working on: an agent's runs, or a person's assigned issues. */
function statusOf(call: WorkspaceCall, type: string, memberId: string): SquadMemberStatus {
  const { store, workspace } = call
  const sight = sightOfCall(call)
  // The join leaves out an agent's runs that have no issue. A person gets at most five started
  // issues, the most recently updated first.
  const active =
    type === 'agent'
      ? store.db.all<ActiveIssue>(
          `SELECT issues.*, tasks.status AS task_status FROM tasks JOIN issues ON issues.id = issue_id
           WHERE agent_id = ? AND tasks.status IN ('running', 'dispatched', 'queued') ORDER BY tasks.created_at DESC`,
          [memberId],
        )
      : store.db.all<ActiveIssue>(
          `SELECT *, 'running' AS task_status FROM issues WHERE workspace_id = ? AND assignee_type = 'member'
           AND assignee_id = ? AND status_category = 'started' ORDER BY updated_at DESC LIMIT 5`,
          [workspace.id, memberId],
        )
  const last = store.db.get<{ at: string | null }>('SELECT max(created_at) AS at FROM activities WHERE actor_id = ?', [
    memberId,
  ])
  // The status is taken from the rows before the visibility filter. An agent with one running
  // issue in a hidden project is therefore 'working' with an empty active_issues list. One running
  // and two queued runs also give 'working'; 'queued' needs rows that are all queued.
  return {
    member_id: memberId,
    status: active.some(({ task_status }) => task_status !== 'queued')
      ? 'working'
      : active.length > 0
        ? 'queued'
        : 'idle',
    active_issues: active
      .filter(({ project_id }) => canSee(sight, project_id))
      .map(({ id, title, status, ...issue }) => ({
        issue_id: id,
        identifier: identifierOf(call, issue),
        title,
        issue_status: status,
      })),
    last_active_at: last?.at ?? null,
  }
}

const briefsOf = (call: WorkspaceCall, squad: StoredSquad): SquadBrief[] => {
  // Members without an agent record, such as people, yield an empty array here and so disappear
  // from the names.
  const names = (squad.members ?? []).flatMap(({ member_id }) => agents.find(call.store, member_id)?.name ?? [])
  return (squad.members ?? [])
    .filter(({ member_type }) => member_type === 'agent')
    .map(({ member_id }) => {
      const is_leader = member_id === squad.leader_id
      const role = is_leader ? `You lead ${squad.name}.` : `You are in ${squad.name}.`
      const initial = [role, `The agents in it are ${names.join(', ')}.`, squad.instructions]
        .filter(Boolean)
        .join('\n\n')
      // A saved brief wins even when it is an empty string, because ?? falls through just for null
      // and undefined. Without a saved one, the agent gets its role, the names and the squad's
      // instructions as paragraphs, and empty instructions are dropped.
      return { member_id, is_leader, brief: squad.briefs?.[member_id] ?? initial }
    })
}

const managed = (call: WorkspaceCall): StoredSquad => {
  const squad = findHere(call, squads)
  return mayManageSquad(call, squad) ? squad : forbidden('see the briefs of this squad')
}

export const squadWorkRoutes = [
  inWorkspace('GET /api/squads/:id/member-status', (call) =>
    (findHere(call, squads).members ?? []).map(({ member_type, member_id }) => statusOf(call, member_type, member_id)),
  ),
  forMembers('GET /api/squads/:id/briefs', (call) => ({ briefs: briefsOf(call, managed(call)) })),
  forMembers('PUT /api/squads/:id/briefs/:agentId', (call) => {
    const { brief } = readFields({ brief: text(0, 20_000) }, call.body, true) as { brief: string }
    const { agentId = '' } = call.params
    // managed runs before the write, so a caller without the right to manage the squad is refused
    // before anything changes.
    const squad = change(call, squads, managed(call).id, {
      fields({ members = [], briefs }) {
        // The type is compared too, since briefs exist just for agents. Spreading the held briefs
        // keeps those of the other agents.
        const isMember = members.some(({ member_type, member_id }) => member_type === 'agent' && member_id === agentId)
        return isMember ? { briefs: { ...briefs, [agentId]: brief } } : gone('agent')
      },
      announce: ({ id }) => [{ type: 'squad:updated', payload: { squad_id: id } }],
    })
    return briefsOf(call, squad).find(({ member_id }) => member_id === agentId)
  }),
]
