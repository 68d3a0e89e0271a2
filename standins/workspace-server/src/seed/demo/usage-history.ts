/*
 * Writes a long series of past runs straight into the tasks table, so that usage statistics have
 * something to show. One running index decides the agent, model, length, result and issue of each
 * run through remainders, so nothing is random and the mixture is the same for the same date.
 * Going past the regular functions means that these runs leave no comments or notifications.
 */
import type { AgentTask, TaskUsage } from '@quorvel/core/types/task.ts'
import { agents } from '../../families/agents.ts'
import type { Cast } from './cast.ts'
import type { AgentKey, SquadKey } from './people.ts'

const DAYS = 180
const day = 86_400_000

/** The number of runs per day, starting with Sunday. */
const week = [1, 7, 9, 8, 9, 5, 0]

/**
 * The order matters, because usageOf chooses by position. Each seventh run uses the last entry,
 * and the others rotate through the first three.
 */
const models: [provider: string, model: string][] = [
  ['claude', 'claude-opus-4-5'],
  ['codex', 'gpt-5.1-codex'],
  ['claude', 'claude-haiku-4-5'],
  // The application has no price for this model.
  ['larkfield', 'constructor'],
]

/**
 * Repeated entries give an agent a larger share. Of eleven consecutive runs, atlas and pico get
 * three each and the deleted agent gets one.
 */
const workers: { agent: AgentKey | 'deleted'; squad?: SquadKey }[] = [
  { agent: 'atlas' },
  { agent: 'fern', squad: 'sync' },
  { agent: 'atlas', squad: 'sync' },
  { agent: 'otis', squad: 'release' },
  { agent: 'pico' },
  { agent: 'atlas' },
  { agent: 'pico', squad: 'sync' },
  { agent: 'fern' },
  { agent: 'deleted' },
  { agent: 'pico', squad: 'release' },
  { agent: 'otis' },
]
const DELETED_AGENT_ID = '0d1e7ed0-0000-4000-8000-000000000001'

/** One failure of each kind that the usage page distinguishes. */
const failures = [
  'timeout',
  'agent_error.provider_capacity_or_rate_limit',
  'agent_error.process_failure',
  'timeout',
  'agent_error.provider_auth_or_access',
  'runtime_offline',
  'agent_error.provider_server_error',
  'user_cancelled',
]

/** Returns evenly distributed numbers from 0 to 1, which are the same at each start. */
const spread = (index: number) => (index * 0.618_034) % 1

/**
 * Derives the tokens from the length of the run. The first run lasts 1172 seconds, which gives
 * 109,480 input, 12,164 output, 547,400 cache read and 27,370 cache write tokens.
 */
function usageOf(index: number, seconds: number): TaskUsage {
  const [provider, model] = models[index % 7 === 0 ? 3 : index % 3]!
  const input = 4000 + seconds * 90
  return {
    provider,
    model,
    input_tokens: input,
    output_tokens: Math.round(input / 9),
    cache_read_tokens: input * 5,
    cache_write_tokens: Math.round(input / 4),
  }
}

/** Adds half a year of runs without transcripts, with fewer on weekends. Only finished issues get some of them. */
export function addUsageHistory(cast: Cast, now: Date): void {
  const { store, workspace } = cast.as('mira')
  const issues = store.db.all<{ id: string; created_at: string }>(
    `SELECT id, created_at FROM issues WHERE workspace_id = ? AND status = 'done' AND project_id IS NOT NULL ORDER BY created_at`,
    [workspace.id],
  )
  let index = 0
  // Goes from the oldest day to the newest and stops four days ago, so the latest days get no runs
  // from here.
  for (let ago = DAYS; ago >= 4; ago -= 1) {
    const date = new Date(now.getTime() - ago * day)
    // Each fifth day gets two more runs, so even a Saturday can have some.
    const count = week[date.getUTCDay()]! + (ago % 5 === 0 ? 2 : 0)
    for (let run = 0; run < count; run += 1) {
      // Continues across days. Restarting it each day would give every day the same first agents
      // and results.
      index += 1
      const { agent, squad } = workers[index % workers.length]!
      const agentId = agent === 'deleted' ? DELETED_AGENT_ID : cast.actor(agent).id
      // Gives between one and 31 minutes.
      const seconds = Math.round(60 + spread(index) * 1800)
      // Runs start at 07:00 UTC or later and are spread over ten hours. With nine runs, the fourth
      // starts at 10:20. Setting the hours changes the date itself, but repeating it gives the
      // same result.
      const start = date.setUTCHours(7, 0, 0, 0) + Math.round((run / count) * 10 * 3_600_000)
      const at = (time: number) => new Date(time).toISOString()
      // Each twelfth run fails, and the reasons take turns. Run 12 gets the second reason and run
      // 96 the first.
      const reason = index % 12 === 0 ? failures[(index / 12) % failures.length] : undefined
      // A failure wins over a cancellation, so run 204, a multiple of both 12 and 17, has failed.
      const status: AgentTask['status'] = reason ? 'failed' : index % 17 === 0 ? 'cancelled' : 'completed'
      // Keeps the issues that existed when the run started. ISO times of the same form can be
      // compared as text. If there are none yet, the lookup below gives undefined and the run has
      // no issue.
      const known = issues.filter(({ created_at }) => created_at < at(start))
      const issue = index % 2 === 0 ? known[Math.floor(spread(index) * known.length)] : undefined
      const document = {
        source: issue ? 'assignment' : 'autopilot',
        priority: 0,
        ...(squad && { squad_id: cast.actor(squad).id }),
        ...(reason && { failure_reason: reason }),
        // Some agent programs report no usage.
        usage: index % 13 === 0 ? [] : [usageOf(index, seconds)],
      }
      // An agent that is not found leaves the runtime empty. The run is created two seconds and
      // dispatched one second before it starts, which keeps its times in order.
      store.db.run(
        `INSERT INTO tasks (id, workspace_id, agent_id, runtime_id, issue_id, status, created_at, dispatched_at, started_at, completed_at, document)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        [
          store.newId(),
          workspace.id,
          agentId,
          agents.find(store, agentId)?.runtime_id ?? null,
          issue?.id ?? null,
          status,
          at(start - 2000),
          at(start - 1000),
          at(start),
          at(start + seconds * 1000),
          JSON.stringify(document),
        ],
      )
    }
  }
}
