import type { Call } from '../engine/call.ts'
import { memberships, workspaces } from '../engine/people.ts'
import type { Store } from '../engine/store.ts'
import { updateIssue } from '../issues/edit.ts'
import { priorities } from '../issues/issue.ts'

/**
 * Changes this number of issues per second in the first workspace, until the returned function is called. For load
 * tests of pages.
 */
export function startStorm(store: Store, perSecond: number): () => void {
  const workspace = workspaces.list(store)[0]
  const owner = workspace && memberships.list(store, { workspaceId: workspace.id })[0]?.owner_id
  if (!workspace || !owner) throw new Error('There is no workspace to change anything in')
  const call: Call = { store, workspace, role: 'owner', actor: { type: 'member', id: owner }, userId: owner }
  const ids = store.db
    .all<{ id: string }>('SELECT id FROM issues WHERE workspace_id = ?', [workspace.id])
    .map(({ id }) => id)
  const started = performance.now()
  let done = 0
  const timer = setInterval(() => {
    // Uses the elapsed time, because timers are late under load.
    for (const due = ((performance.now() - started) / 1000) * perSecond; done < due; done += 1) {
      const id = ids[(done * 7919) % ids.length]
      if (id) updateIssue(call, id, { priority: priorities[done % priorities.length], suppress_run: true })
    }
  }, 20)
  return () => clearInterval(timer)
}
