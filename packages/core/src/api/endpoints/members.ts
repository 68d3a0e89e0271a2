/*
 * Builds the calls that decide who belongs to a workspace: members with their roles and projects,
 * invitations, and share links. Lists are read with an empty array as the fallback. Apart from the
 * creation of a share link, changes go through `send` without a schema, so a caller that needs the
 * new state reads it again. Managing invitations takes a workspace id, while the calls for the
 * invited person need at most the invitation's id.
 */
import { z } from 'zod'
import type { Invitation, Member, MemberRole, ShareLink } from '../../types/workspace.ts'
import type { Http } from '../http.ts'
import { lenient, number, record, text, word } from './fields.ts'
import { callsOf, orElse, orFail, orUnknown } from './shapes.ts'

// An unknown role gets the rights of a normal member in the interface.
const role = lenient(word<MemberRole>(), 'member')

/**
 * Both ids are required strings. One entry without them makes the whole array in `listMembers`
 * fail to parse, not just that entry.
 */
const MemberSchema: z.ZodType<Member> = record({
  id: z.string(),
  user_id: z.string(),
  name: text,
  email: text,
  role,
})
/**
 * Uses the same lenient `role` as members, so a role that doesn't parse becomes 'member' here too.
 */
const InvitationSchema: z.ZodType<Invitation> = record({ id: z.string(), workspace_id: text, role })
const InvitationListSchema = z.array(InvitationSchema)
const ShareLinkSchema: z.ZodType<ShareLink> = record({ id: z.string(), code: text, role, use_count: number })

/** A member's role. Guests also need `project_ids`, the projects that they can see. */
export interface MemberRoleInput {
  role: MemberRole
  /**
   * Optional whatever the role is, so the compiler doesn't notice a guest without projects. The
   * caller has to make sure that they are there.
   */
  project_ids?: string[]
}

export function membersEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)
  return {
    listMembers: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/members', orElse(z.array(MemberSchema), []), { workspaceId }),

    /** Invites a person by email address. */
    createMember: (workspaceId: string, invitation: MemberRoleInput & { email: string }) =>
      send('POST /api/workspaces/:workspaceId/members', { workspaceId, body: invitation }),

    // `change` must contain a role even if only the projects differ. `setMemberProjects` changes
    // the projects without naming a role.
    updateMember: (workspaceId: string, memberId: string, change: MemberRoleInput) =>
      send('PATCH /api/workspaces/:workspaceId/members/:memberId', { workspaceId, memberId, body: change }),

    deleteMember: (workspaceId: string, memberId: string) =>
      send('DELETE /api/workspaces/:workspaceId/members/:memberId', { workspaceId, memberId }),

    resetMemberPassword: (workspaceId: string, memberId: string, body: { new_password: string }) =>
      send('PUT /api/workspaces/:workspaceId/members/:memberId/password', { workspaceId, memberId, body }),

    // A PUT describes the whole new state, so pass the complete list and not just the additions.
    // To add "c" to "a" and "b", send all three.
    setMemberProjects: (workspaceId: string, memberId: string, projectIds: string[]) =>
      send('PUT /api/workspaces/:workspaceId/members/:memberId/projects', {
        workspaceId,
        memberId,
        body: { project_ids: projectIds },
      }),

    listWorkspaceInvitations: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/invitations', orElse(InvitationListSchema, []), { workspaceId }),

    revokeInvitation: (workspaceId: string, invitationId: string) =>
      send('DELETE /api/workspaces/:workspaceId/invitations/:invitationId', { workspaceId, invitationId }),

    // Takes no workspace id, unlike `listWorkspaceInvitations`, but parses the answer with the
    // same schema.
    listMyInvitations: () => read('GET /api/invitations', orElse(InvitationListSchema, [])),

    // Has an error message instead of a fallback, because no empty value could stand for a single
    // invitation.
    getInvitation: (invitationId: string) =>
      read('GET /api/invitations/:id', orFail(InvitationSchema, 'Invalid invitation response'), { id: invitationId }),

    acceptInvitation: (invitationId: string) => send('POST /api/invitations/:id/accept', { id: invitationId }),

    declineInvitation: (invitationId: string) => send('POST /api/invitations/:id/decline', { id: invitationId }),

    listShareLinks: (workspaceId: string) =>
      read('GET /api/workspaces/:workspaceId/share-links', orElse(z.array(ShareLinkSchema), []), { workspaceId }),

    /** `expires_in` is in hours. Without it the link never expires. */
    createShareLink: (workspaceId: string, link: { role: MemberRole; expires_in?: number }) =>
      create('POST /api/workspaces/:workspaceId/share-links', orUnknown(ShareLinkSchema), { workspaceId, body: link }),

    revokeShareLink: (workspaceId: string, linkId: string) =>
      send('DELETE /api/workspaces/:workspaceId/share-links/:linkId', { workspaceId, linkId }),
  }
}
