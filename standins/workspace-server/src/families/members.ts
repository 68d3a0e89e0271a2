import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { list, oneOf, optional, readFields, text } from '../engine/fields.ts'
import { type Membership, memberships, showMember } from '../engine/people.ts'
import { forbidden, refuse } from '../engine/refusal.ts'
import { inWorkspace } from '../engine/routes.ts'
import { change } from '../engine/write.ts'
import { setProjectsOf } from '../projects/projects.ts'
import { leave } from './workspaces.ts'

const roles: MemberRole[] = ['owner', 'admin', 'member', 'guest']

/** Admins can manage everybody except owners. Only owners can manage owners. */
const mayManage = (call: WorkspaceCall) => (held: Membership) =>
  held.workspace_id === call.workspace.id && atLeast(call, held.role === 'owner' ? 'owner' : 'admin')

export const memberRoutes = [
  inWorkspace('GET /api/workspaces/:workspaceId/members', ({ store, workspace }) =>
    memberships.list(store, { workspaceId: workspace.id }).map((held) => showMember(store, held)),
  ),

  inWorkspace('PATCH /api/workspaces/:workspaceId/members/:memberId', (call) => {
    const { store, params, body, workspace } = call
    const wanted = readFields({ role: oneOf(...roles), project_ids: optional(list(text(1))) }, body, true) as {
      role: MemberRole
      project_ids?: string[]
    }
    if (wanted.role === 'owner' && !atLeast(call, 'owner')) forbidden('make someone an owner')
    if (wanted.role === 'guest' && !wanted.project_ids?.length)
      refuse(422, 'Choose at least one project for a guest.', { code: 'guest_without_project' })
    const changed = change(call, memberships, params['memberId'] ?? '', {
      workspaceId: workspace.id,
      may: mayManage(call),
      fields(held) {
        const owners = memberships.list(store, { workspaceId: workspace.id }).filter(({ role }) => role === 'owner')
        if (held.role === 'owner' && wanted.role !== 'owner' && owners.length === 1)
          refuse(409, 'A workspace needs an owner. Make someone else an owner first.', { code: 'last_owner' })
        if (wanted.role === 'guest') setProjectsOf(call, held.owner_id, wanted.project_ids ?? [])
        return { role: wanted.role }
      },
      announce: (next) => [{ type: 'member:updated', payload: { member: showMember(store, next) } }],
    })
    return showMember(store, changed)
  }),

  inWorkspace('DELETE /api/workspaces/:workspaceId/members/:memberId', (call) => {
    const held = memberships.find(call.store, call.params['memberId'] ?? '')
    if (!held || !mayManage(call)(held)) return forbidden('remove this member')
    return leave(call, held.owner_id)
  }),

  inWorkspace('PUT /api/workspaces/:workspaceId/members/:memberId/projects', (call) => {
    const { project_ids } = readFields({ project_ids: list(text(1)) }, call.body, true) as { project_ids: string[] }
    change(call, memberships, call.params['memberId'] ?? '', {
      workspaceId: call.workspace.id,
      may: mayManage(call),
      fields(held) {
        if (held.role !== 'guest' || project_ids.length === 0)
          refuse(422, 'Guests see chosen projects, and at least one.', { code: 'guest_without_project' })
        setProjectsOf(call, held.owner_id, project_ids)
        return {}
      },
    })
  }),
]
