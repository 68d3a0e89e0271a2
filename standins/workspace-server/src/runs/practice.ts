import type { Store } from '../engine/store.ts'
import { agents } from '../families/agents.ts'
import { runtimes, type StoredRuntime } from '../families/runtimes.ts'
import { finish, readRun } from './practice-run.ts'
import { scriptOf } from './script.ts'
import { readSupplements } from './supplements.ts'

/**
 * Simulates agents without a model: they take queued runs and follow a script. They write data like any other user, so
 * that all features for watching agents can be tried out. The current step is stored, so runs continue after a restart.
 */

const later = (time: string, delay: number) => new Date(Date.parse(time) + delay).toISOString()

/** The limit of a runtime applies to the runs of all its agents together. */
function hasRoom(store: Store, { id, workspace_id, max_concurrent_tasks: limit }: StoredRuntime): boolean {
  if (!limit) return true
  const agentIds = agents
    .list(store, { workspaceId: workspace_id })
    .flatMap((agent) => (agent.runtime_id === id ? agent.id : []))
  const busy = store.db.get<{ count: number }>(
    `SELECT count(*) AS count FROM tasks WHERE next_at IS NOT NULL AND agent_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(agentIds)],
  )
  return (busy?.count ?? 0) < limit
}

/** Starts queued runs whose agent has a free slot and whose machine is online. */
function takeUp(store: Store): void {
  const waiting = store.db.all(
    `SELECT tasks.* FROM tasks WHERE status = 'queued' AND next_at IS NULL
     ORDER BY (document ->> 'priority') DESC, created_at`,
  )
  for (const row of waiting) {
    const agent = agents.find(store, String(row['agent_id']))
    const runtime = agent?.runtime_id ? runtimes.find(store, agent.runtime_id) : undefined
    if (!agent || runtime?.status !== 'online' || !hasRoom(store, runtime)) continue
    // The messages of a chat are answered one after another.
    const chat = row['chat_session_id'] ?? null
    if (chat && store.db.get('SELECT 1 FROM tasks WHERE chat_session_id = ? AND next_at IS NOT NULL', [chat])) continue
    const working = store.db.all<{ issue_id: string | null }>(
      `SELECT issue_id FROM tasks WHERE agent_id = ? AND next_at IS NOT NULL`,
      [agent.id],
    )
    // An agent works on an issue in one run after another.
    if (row['issue_id'] && working.some(({ issue_id }) => issue_id === row['issue_id'])) continue
    if (working.length < (agent.max_concurrent_tasks ?? 1))
      store.db.run('UPDATE tasks SET next_at = ? WHERE id = ?', [later(store.now(), 1000), String(row['id'])])
  }
}

/** Returns the next step of all runs and when it is due. */
export function nextStep(store: Store): { id: string; at: string } | undefined {
  takeUp(store)
  return store.db.get<{ id: string; at: string }>(
    'SELECT id, next_at AS at FROM tasks WHERE next_at IS NOT NULL ORDER BY next_at, id LIMIT 1',
  )
}

export function playStep(store: Store, id: string): void {
  store.commit(() => {
    const row = store.db.get('SELECT * FROM tasks WHERE id = ?', [id])
    const run = row && readRun(store, row)
    const steps = run ? scriptOf(run) : []
    if (run && row['status'] === 'running') readSupplements(run.call, id)
    if (run) steps[run.step]?.act(run)
    const following = run && steps[run.step + 1]
    const whole = steps.reduce((sum, { after }) => sum + after, 0)
    const pace = run?.plan.takes ? run.plan.takes / whole : 1
    const isHeld = run && steps[run.step]?.waitsForAnswer
    const at = following && !isHeld ? later(store.now(), following.after * pace) : null
    store.db.run(
      `UPDATE tasks SET step = step + 1, next_at = CASE WHEN status IN ('completed', 'failed', 'cancelled') THEN NULL ELSE ? END WHERE id = ?`,
      [at, id],
    )
  })
}

/** Ends the active runs on these runtimes as failed. Runs that have not started yet wait for the machine to return. */
export function interruptRuns(store: Store, runtimeIds: string[]): void {
  const taken = store.db.all(
    `SELECT * FROM tasks WHERE status IN ('queued', 'dispatched', 'running', 'waiting_local_directory')
     AND runtime_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(runtimeIds)],
  )
  for (const row of taken) {
    store.db.run('UPDATE tasks SET next_at = NULL WHERE id = ?', [String(row['id'])])
    const run = row['status'] === 'queued' ? undefined : readRun(store, row)
    if (run) finish(run, 'failed', [], { error: 'The run was interrupted.', failure_reason: 'runtime_offline' })
  }
}

/** Runs all steps that are due. Returns the milliseconds until the next one. */
export function playDue(store: Store): number | undefined {
  for (;;) {
    const next = nextStep(store)
    if (!next) return undefined
    const wait = Date.parse(next.at) - Date.parse(store.now())
    if (wait > 0) return wait
    playStep(store, next.id)
  }
}
