import type { Call } from '../engine/call.ts'
import { users } from '../engine/people.ts'
import type { Store } from '../engine/store.ts'
import { startSession, tokenOf } from '../engine/tokens.ts'
import { insert } from '../engine/write.ts'
import { createWorkspace } from '../families/workspaces.ts'
import { createIssue } from '../issues/edit.ts'

export const variants = ['demo', 'empty', 'large', 'small'] as const
export type Variant = (typeof variants)[number]
export const isVariant = (name: string): name is Variant => variants.includes(name as Variant)

/** Fills a new database; one that has people in it is left alone. */
export function seed(store: Store, _variant: Variant, _clock: () => Date): void {
  if (users.list(store).length > 0) return
  store.commit(() => {
    const user = insert({ store }, users, { name: 'Maya Lindqvist', email: 'maya@larkfield.example' })
    const workspace = createWorkspace({ store }, { name: 'Larkfield', slug: 'larkfield', issue_prefix: 'LRK' }, user.id)
    const call: Call = { store, workspace, role: 'owner', actor: { type: 'member', id: user.id }, userId: user.id }
    createIssue(call, {
      title: 'Offline edits are lost when two tabs sync at once',
      priority: 'urgent',
      status: 'in_progress',
    })
    createIssue(call, { title: 'Route planner ignores ferry closures after 22:00', priority: 'high' })
    startSession(store, user.id)
  })
}

/** Signs in the person whom the demonstration is about. The same one at each start, for pages that still hold it. */
export function demonstrationToken(store: Store): string {
  const first = store.db.get<{ user_id: string }>(
    `SELECT id AS user_id FROM records WHERE kind = 'user' ORDER BY rowid LIMIT 1`,
  )
  const held = store.db.get<{ id: string; expires_at: string }>(
    `SELECT id, expires_at FROM sessions WHERE kind = 'session' AND user_id = ? ORDER BY expires_at DESC LIMIT 1`,
    [first?.user_id ?? ''],
  )
  const soon = new Date(Date.parse(store.now()) + 24 * 60 * 60 * 1000).toISOString()
  return held && held.expires_at > soon
    ? tokenOf(store, { id: held.id, kind: 'session' })
    : startSession(store, first?.user_id ?? '').token
}
