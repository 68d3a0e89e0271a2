import { createHash } from 'node:crypto'
import type { Call } from '../engine/call.ts'
import { users } from '../engine/people.ts'
import type { Store } from '../engine/store.ts'
import { startSession, tokenOf } from '../engine/tokens.ts'
import { insert } from '../engine/write.ts'
import { runtimes } from '../families/runtimes.ts'
import { createWorkspace } from '../families/workspaces.ts'
import { createIssue } from '../issues/edit.ts'
import { seedDemo } from './demo/demo.ts'
import { seedLarge } from './large.ts'

const mira = { name: 'Mira Halvorsen', email: 'mira@larkfield.example' }

const variants = {
  /** A workspace of a working team. */
  demo: seedDemo,
  /** A user who has just signed up. */
  empty: (store: Store) => void insert({ store }, users, mira),
  /** The demonstration with 50,000 additional issues. */
  large(store: Store, now: Date) {
    seedDemo(store, now)
    seedLarge(store, 50_000)
  },
  /** One user and two issues. Starts quickly, for tests. */
  small(store: Store) {
    const user = insert({ store }, users, mira)
    const workspace = createWorkspace({ store }, { name: 'Larkfield', slug: 'larkfield', issue_prefix: 'LRK' }, user.id)
    const call: Call = { store, workspace, role: 'owner', actor: { type: 'member', id: user.id }, userId: user.id }
    const machine = { name: 'Practice runtime', provider: 'practice', runtime_mode: 'local', status: 'online' } as const
    insert(call, runtimes, { ...machine, workspace_id: workspace.id, owner_id: user.id, visibility: 'public' })
    createIssue(call, {
      title: 'Offline edits are lost when two tabs sync at once',
      priority: 'urgent',
      status: 'in_progress',
    })
    createIssue(call, { title: 'Route planner ignores ferry closures after 22:00', priority: 'high' })
  },
} satisfies Record<string, (store: Store, now: Date) => void>

export type Variant = keyof typeof variants
export const variantNames = Object.keys(variants) as Variant[]
export const isVariant = (name: string): name is Variant => name in variants

/** Returns an id generator that gives the same ids at each start, so that data stored by clients stays valid. */
function countedIds(): () => string {
  let count = 0
  return () => {
    count += 1
    const hash = createHash('sha1').update(`larkfield ${count}`).digest('hex')
    return `${hash.slice(0, 8)}-${hash.slice(8, 12)}-4${hash.slice(13, 16)}-8${hash.slice(17, 20)}-${hash.slice(20, 32)}`
  }
}

/** Fills a new database. Does nothing if it already has users. */
export function seed(store: Store, variant: Variant): void {
  if (users.list(store).length > 0) return
  const now = new Date(store.now())
  store.during({ newId: countedIds() }, () => store.commit(() => variants[variant](store, now)))
}

/** Returns a session token for the demonstration's user. It is the same at each start, so that open pages stay signed in. */
export function demonstrationToken(store: Store): string {
  const first = store.db.get<{ user_id: string }>(
    `SELECT id AS user_id FROM records WHERE kind = 'user' ORDER BY rowid LIMIT 1`,
  )
  const userId = first?.user_id ?? ''
  const soon = new Date(Date.parse(store.now()) + 24 * 60 * 60 * 1000).toISOString()
  const held = store.db.get<{ id: string }>(
    `SELECT id FROM sessions WHERE kind = 'session' AND user_id = ? AND expires_at > ? ORDER BY created_at LIMIT 1`,
    [userId, soon],
  )
  return held ? tokenOf(store, { id: held.id, kind: 'session' }) : startSession(store, userId).token
}
