/*
 * Checks how presence is derived from plain rows, without a cache or a server. The first table
 * gives single runtimes to deriveRuntimeHealth; the second builds a whole presence map and reads
 * one agent out of it. Both count time back from one fixed instant, so the results don't depend on
 * the real clock.
 */
import { describe, expect, it } from 'vitest'
import { deriveRuntimeHealth } from '../runtimes/runtime-health.ts'
import type { AgentTaskStatus } from '../types/task.ts'
import { buildPresenceMap } from './presence.ts'

const now = Date.parse('2026-03-10T12:00:00Z')
const minutesAgo = (minutes: number) => new Date(now - minutes * 60_000).toISOString()

// The limit of a recent loss lies above 4 minutes and no higher than 5. Without a last_seen_at
// there is no age to measure, and an offline runtime counts as long offline.
it.each([
  [{ status: 'online', last_seen_at: null }, 'online'],
  [{ status: 'offline', last_seen_at: minutesAgo(4) }, 'recently_lost'],
  [{ status: 'offline', last_seen_at: minutesAgo(5) }, 'offline'],
  [{ status: 'offline', last_seen_at: minutesAgo(8 * 24 * 60) }, 'long_offline'],
  [{ status: 'offline', last_seen_at: null }, 'long_offline'],
] as const)('a runtime with %o is %s', (runtime, health) => expect(deriveRuntimeHealth(runtime, now)).toBe(health))

describe('an agent', () => {
  const runtimes = [
    { id: 'up', status: 'online' as const },
    { id: 'lost', status: 'offline' as const, last_seen_at: minutesAgo(1) },
  ]
  // The last column lists availability, workload, running and queued. In the first row one run is
  // running and the two others count as queued, which gives 1 and 2.
  it.each<[string, object, AgentTaskStatus[], object]>([
    ['works', { runtime_id: 'up' }, ['running', 'dispatched', 'waiting_local_directory'], ['online', 'working', 1, 2]],
    ['waits', { runtime_id: 'lost' }, ['queued', 'completed'], ['unstable', 'queued', 0, 1]],
    ['put its work off', { runtime_id: 'up' }, ['deferred', 'failed', 'cancelled'], ['online', 'idle', 0, 0]],
    ['is archived', { runtime_id: 'up', archived_at: minutesAgo(9) }, ['running'], ['archived', 'idle', 0, 0]],
    [
      'runs where nobody may look',
      { runtime_id: 'x', runtime_availability: 'unstable' },
      [],
      ['unstable', 'idle', 0, 0],
    ],
    ['has no runtime', { runtime_availability: 'new word' }, [], ['offline', 'idle', 0, 0]],
  ])('that %s', (_what, fields, statuses, [availability, workload, runningCount, queuedCount]: any) => {
    const agents = [{ id: 'a', max_concurrent_tasks: 3, ...fields }]
    // Would raise the running count by one if runs weren't separated by agent.
    const others = { agent_id: 'b', status: 'running' as const }
    const snapshot = [others, ...statuses.map((status) => ({ agent_id: 'a', status }))]
    expect(buildPresenceMap({ agents, runtimes, snapshot, now }).get('a')).toEqual({
      availability,
      workload,
      runningCount,
      queuedCount,
      capacity: 3,
    })
  })
})
