/*
 * Sets up a store in memory with one owner and one workspace, and returns helpers that share them.
 * Calls made by join use the same store as me, so each member sees what the others write. Time is
 * a variable in the closure that the store's clock reads, and announcements collect in a list
 * until heard empties it.
 */
import type { MemberRole } from '@quorvel/core/types/workspace.ts'
import type { WorkspaceCall } from '../engine/call.ts'
import { memberships, users } from '../engine/people.ts'
import { type Announcement, openStore } from '../engine/store.ts'
import { insert } from '../engine/write.ts'
import { createWorkspace } from '../families/workspaces.ts'

/** Creates an in-memory workspace for tests that need no network. Its clock only changes when the test sets it. */
export function createTeam() {
  let time = Date.parse('2026-11-12T09:00:00.000Z')
  const store = openStore({ file: ':memory:', clock: () => new Date(time) })
  const heard: Announcement[] = []
  store.onAnnounced((news) => void heard.push(...news))

  const account = (name: string) => insert({ store }, users, { name, email: `${name}@team.example` })
  const me = account('me')
  const workspace = createWorkspace({ store }, { name: 'Team', slug: 'team', issue_prefix: 'TM' }, me.id)

  // Builds the call by hand, without a session or request; the role is taken as given.
  const as = (user: typeof me, role: MemberRole): WorkspaceCall => ({
    store,
    workspace,
    role,
    user,
    userId: user.id,
    actor: { type: 'member', id: user.id },
    sessionId: '',
    params: {},
    query: new URLSearchParams(),
    body: {},
  })
  return {
    store,
    workspace,
    me: as(me, 'owner'),
    /** Returns the events since the last call. */
    heard: () => heard.splice(0),
    // Moves the clock by an amount, not to a point in time, and returns the new time in
    // milliseconds.
    wait: (milliseconds: number) => (time += milliseconds),
    join(name: string, role: MemberRole, more: Record<string, unknown> = {}) {
      const user = account(name)
      insert({ store }, memberships, { workspace_id: workspace.id, owner_id: user.id, role, ...more })
      return as(user, role)
    },
  }
}
export type Team = ReturnType<typeof createTeam>
