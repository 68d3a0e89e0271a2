/*
 * Extends a fresh team with a runtime and an agent bound to it, so that a test can assign issues
 * and read the tasks that follow. Tasks advance through play, which alternates playDue with moving
 * the team's clock by the wait that playDue returned.
 */
import type { AgentTask } from '@quorvel/core/types/task.ts'
import { insert } from '../engine/write.ts'
import { agents } from '../families/agents.ts'
import { runtimes } from '../families/runtimes.ts'
import { createIssue } from '../issues/edit.ts'
import { playDue } from '../runs/practice.ts'
import { toTask } from '../runs/task.ts'
import { createTeam } from './team.ts'

/** Creates a team with an agent on a machine. */
export function createOffice(status: 'online' | 'offline' = 'online') {
  const team = createTeam()
  const { me, store, workspace } = team
  const place = { workspace_id: workspace.id, owner_id: me.userId }
  const runtime = insert(me, runtimes, { ...place, name: 'Here', provider: 'practice', runtime_mode: 'local', status })
  const agent = insert(me, agents, { ...place, name: 'fern', runtime_id: runtime.id })
  return {
    ...team,
    agent,
    // The clock stands still between waits, so tasks can share a created_at; rowid then keeps the
    // order of insertion.
    runs: (): AgentTask[] => store.db.all('SELECT * FROM tasks ORDER BY created_at, rowid').map((row) => toTask(row)),
    assign: (title: string) => createIssue(me, { title, assignee_type: 'agent', assignee_id: agent.id }),
    /** Advances the clock until nothing is left to do, or for this number of steps. */
    play: (steps = Infinity) => {
      for (let step = 0; step < steps; step += 1) {
        const wait = playDue(store)
        // Compares with undefined, so a wait of 0 still goes on to the next step.
        if (wait === undefined) return
        team.wait(wait)
      }
    },
  }
}
