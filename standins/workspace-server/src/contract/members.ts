/*
 * Checks invitations from both sides, as the one who invites and as the one invited, along with
 * member roles and share links. Lines that need another person create one through `join` while
 * preparing their arguments, before the call under test. Invitations to the test's user are
 * settled one at a time, which keeps the first one in the list the right one.
 */
import { type At, aText, has, includes, line } from './line.ts'

/**
 * Shared by the call and the expected list, so both use the same address.
 */
const invited = { email: 'eve@larkfield.example', role: 'member' } as const

/** Creates another user's workspace and invites the test's user to it. */
async function inviteMe({ join, me }: At, slug: string): Promise<string> {
  // The slug also serves as the other user's name. That user owns the new client, so the
  // invitation comes from somebody else.
  const { api } = await join(slug, 'member')
  // The prefix is the first three letters in capitals: `rowing` gives `ROW`.
  const workspace = await api.createWorkspace({ name: slug, slug, issue_prefix: slug.slice(0, 3).toUpperCase() })
  await api.createMember(workspace.id, { email: me.email, role: 'member' })
  return workspace.id
}
/**
 * Throws if no invitation is waiting, so `inviteMe` must have run and the invitation must still be
 * open.
 */
const firstInvitation = async ({ api }: At) => (await api.listMyInvitations())[0]!.id

/** Members, invitations, and joining and leaving a workspace. */
export const members = [
  line('createMember', ({ workspace }) => [workspace.id, invited]),
  line('listWorkspaceInvitations', ({ workspace }) => [workspace.id], [
    has({ invitee_email: invited.email, role: 'member', inviter_name: aText }),
  ]),
  line('revokeInvitation', async ({ api, workspace }) => {
    // The previous lines leave exactly one invitation, so the first is the one to revoke.
    const [invitation] = await api.listWorkspaceInvitations(workspace.id)
    return [workspace.id, invitation!.id]
  }),
  line('listWorkspaceInvitations', ({ workspace }) => [workspace.id], []),

  line('updateMember', async ({ join, workspace }) => [
    workspace.id,
    (await join('Ana', 'member')).memberId,
    { role: 'admin' },
  ]),
  line('setMemberProjects', async ({ api, join, workspace }) => {
    const { memberId } = await join('Lena', 'member')
    const { id } = await api.createProject({ title: 'North' })
    // The member becomes a guest with access to the project first; `listMembers` later expects
    // that role with exactly one project id.
    await api.updateMember(workspace.id, memberId, { role: 'guest', project_ids: [id] })
    return [workspace.id, memberId, [id]]
  }),
  line('resetMemberPassword', async ({ join, workspace }) => [
    workspace.id,
    (await join('Tom', 'member')).memberId,
    { new_password: 'correct horse' },
  ]),
  line('deleteMember', async ({ join, workspace }) => [workspace.id, (await join('Ben', 'member')).memberId]),
  line(
    'listMembers',
    ({ workspace }) => [workspace.id],
    includes({ name: 'Lena', role: 'guest', project_ids: [aText] }),
  ),

  line('createShareLink', ({ workspace }) => [workspace.id, { role: 'member', expires_in: 24 }], has({ code: aText })),
  line('listShareLinks', ({ workspace }) => [workspace.id], [
    has({ code: aText, role: 'member', use_count: 0, expires_at: aText }),
  ]),
  line('revokeShareLink', async ({ api, workspace }) => [
    workspace.id,
    (await api.listShareLinks(workspace.id))[0]!.id,
  ]),

  line(
    'getInvitation',
    async (at) => {
      // The invitation stays open after this line, for the list and for `acceptInvitation`.
      await inviteMe(at, 'rowing')
      return [await firstInvitation(at)]
    },
    has({ workspace_name: 'rowing' }),
  ),
  line('listMyInvitations', () => [], [has({ workspace_name: 'rowing' })]),
  line('acceptInvitation', async (at) => [await firstInvitation(at)]),
  line('declineInvitation', async (at) => {
    // The earlier invitation has been accepted by now, so the first one is this. Declining it must
    // not add a workspace: the final list holds only `larkfield`.
    await inviteMe(at, 'chess')
    return [await firstInvitation(at)]
  }),
  line('leaveWorkspace', async ({ api }) => [(await api.listWorkspaces()).find(({ slug }) => slug === 'rowing')!.id]),
  line('listWorkspaces', () => [], [has({ slug: 'larkfield' })]),
]
