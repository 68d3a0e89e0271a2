/*
 * Gives a user pending invitations to workspaces that other people own. For each entry the inviter
 * is created first, then the workspace with that inviter as its owner, and then the invitation,
 * which needs both ids and is addressed to the user's email.
 */
import { users } from '../../engine/people.ts'
import type { Store } from '../../engine/store.ts'
import { insert } from '../../engine/write.ts'
import { invitations } from '../../families/invitations.ts'
import { createWorkspace } from '../../families/workspaces.ts'

const day = 86_400_000

const asked = [
  {
    workspace: { name: 'Harbour Museum', slug: 'harbour-museum', issue_prefix: 'HAR' },
    inviter: { name: 'Elin Strand', email: 'elin@harbour-museum.example' },
    role: 'admin',
  },
  {
    workspace: { name: 'Nordlys Maps', slug: 'nordlys-maps', issue_prefix: 'NOR' },
    inviter: { name: 'Pavel Horák', email: 'pavel@nordlys.example' },
    role: 'member',
  },
] as const

/** Adds two workspaces of other users, who have invited this user. */
export function inviteElsewhere(store: Store, userId: string, now: Date): void {
  const email = users.find(store, userId)?.email ?? ''
  for (const { workspace, inviter, role } of asked) {
    const { id: owner_id } = insert({ store }, users, { ...inviter, onboarded_at: store.now() })
    const { id: workspace_id } = createWorkspace({ store }, workspace, owner_id)
    // Negative days lie in the past: the invitation is dated yesterday and expires in six days, so
    // it spans a week.
    const from = (days: number) => new Date(now.getTime() + days * day).toISOString()
    store.during({ now: () => from(-1) }, () =>
      insert({ store }, invitations, { workspace_id, owner_id, email, role, expires_at: from(6) }),
    )
  }
}
