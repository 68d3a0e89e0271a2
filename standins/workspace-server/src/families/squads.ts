/*
 * Keeps squads and their members. The table definition supplies the general routes, and two
 * further routes add and remove members by rewriting the members array inside the squad record.
 * The leader has to remain an agent in that array: creation puts it there, the check refuses a
 * squad without it, and removal refuses to take it out. Saved briefs lie in the same record but
 * are cut from what the table shows.
 */
import type { Squad, SquadMemberPreview } from '@quorvel/core/types/agent.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { initially, oneOf, optional, readFields, text } from '../engine/fields.ts'
import type { Stored } from '../engine/records.ts'
import { gone, refuse } from '../engine/refusal.ts'
import { forMembers } from '../engine/routes.ts'
import type { Store } from '../engine/store.ts'
import { table } from '../engine/table.ts'
import { without } from '../engine/without.ts'
import { change } from '../engine/write.ts'

type SquadMember = SquadMemberPreview & { role?: string }
/**
 * The counted and previewed fields are left out because show derives them from members on each
 * read. Storing them would allow them to drift from the array.
 */
export type StoredSquad = Omit<Squad, 'archived_at' | 'created_at' | 'member_preview' | 'member_count' | 'members'> &
  Stored & {
    workspace_id: string
    members?: SquadMember[]
    /** The edited briefs by agent id. Only people who may manage the squad can read them. */
    briefs?: Record<string, string>
  }

/** Admins and the squad's creator. */
export const mayManageSquad = (call: WorkspaceCall, squad?: StoredSquad): boolean =>
  squad ? atLeast(call, 'admin') || squad.creator_id === call.userId : atLeast(call, 'member')

export const squads = table<StoredSquad>({
  kind: 'squad',
  path: '/api/squads',
  fields: {
    name: text(1, 60),
    description: optional(text(0, 2000)),
    leader_id: text(1),
    avatar_url: optional(text()),
    instructions: optional(text()),
    handoff_mode: initially('leader', oneOf('leader', 'direct')),
  },
  // Makes the leader the first member. Without this entry a new squad would fail the check below,
  // as its members array would be empty.
  given: ({ body, userId }) => ({
    creator_id: userId,
    members: [{ member_type: 'agent', member_id: body['leader_id'] }],
  }),
  unique: ['name'],
  read: 'member',
  write: mayManageSquad,
  // A leader_id that names a person in the list does not pass, because the type has to be 'agent'
  // as well. To hand over the lead, the new agent must be in members first.
  check(_, { leader_id, members = [] }) {
    if (!members.some(({ member_type, member_id }) => member_type === 'agent' && member_id === leader_id))
      refuse(400, 'The leader has to be an agent of the squad.')
  },
  event: 'squad',
  archives: true,
  listsArchived: true,
  order: 'name',
  // Briefs have to be removed here because any member can read squads, while briefs are for those
  // who manage them. A squad of seven shows member_count 7 and a preview of the first five,
  // without their roles.
  show: (_, { members = [], ...squad }) => ({
    ...without(squad, 'briefs'),
    members,
    member_count: members.length,
    member_preview: members.slice(0, 5).map(({ member_type, member_id }) => ({ member_type, member_id })),
  }),
})

/** Returns the squads to which a person or agent belongs. */
export const squadsWith = (store: Store, workspaceId: string, memberId: string): StoredSquad[] =>
  squads
    .list(store, { workspaceId, archived: false })
    .filter(({ members = [] }) => members.some((member) => member.member_id === memberId))

export const squadRoutes = [
  ...squads.routes,
  forMembers('POST /api/squads/:id/members', (call) => {
    const member = readFields(
      { member_type: oneOf('member', 'agent'), member_id: text(1), role: optional(text(0, 200)) },
      call.body,
      true,
    ) as unknown as SquadMember
    change(call, squads, call.params['id'] ?? '', {
      workspaceId: call.workspace.id,
      // Receives the stored squad, so its creator passes as well as an admin.
      may: (squad) => mayManageSquad(call, squad),
      fields({ members = [] }) {
        // Members are matched by id alone. Posting b with a new role to [a, b] replaces b in its
        // place, and posting c gives [a, b, c]. Keeping the place matters because the preview
        // takes the first five.
        const at = members.findIndex(({ member_id }) => member_id === member.member_id)
        return { members: at < 0 ? [...members, member] : members.with(at, member) }
      },
      announce: ({ id }) => [{ type: 'squad:updated', payload: { squad_id: id } }],
    })
  }),
  forMembers('DELETE /api/squads/:id/members/:memberId', (call) => {
    change(call, squads, call.params['id'] ?? '', {
      workspaceId: call.workspace.id,
      may: (squad) => mayManageSquad(call, squad),
      fields({ members = [], leader_id }) {
        const { memberId } = call.params
        // Removing the leader would break the rule in check, so another leader has to be named
        // first.
        if (memberId === leader_id) return gone('member')
        // An id that isn't in the list leaves the array as it was. A saved brief is not touched
        // here, so it applies again if the agent is added back.
        return { members: members.filter(({ member_id }) => member_id !== memberId) }
      },
      announce: ({ id }) => [{ type: 'squad:updated', payload: { squad_id: id } }],
    })
  }),
]
