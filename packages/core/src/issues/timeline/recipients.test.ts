/*
 * Checks how an agent's runs become a state, which actions that state offers, and how chosen
 * actions turn into lists of ids. The first test feeds the result of agentRunState into
 * recipientActions, so one table covers both. The second gives recipientRouting hand-built
 * recipients.
 */
import { expect, it } from 'vitest'
import type { AgentTask } from '../../types/task.ts'
import { agentRunState, recipientActions, recipientRouting, type RecipientAction } from './recipients.ts'

const run = (id: string, status: AgentTask['status'], fields: Partial<AgentTask> = {}): AgentTask => ({
  id,
  agent_id: 'fern',
  issue_id: 'i',
  status,
  created_at: '2026-01-01T09:00:00Z',
  ...fields,
})
const all = { canSteer: true, canRestart: true }

// In the second row fern is idle although runs exist, because one is completed and the other
// belongs to otis. Where two runs of fern are active, the more advanced one decides: queued plus
// running gives running.
it.each([
  { runs: [], state: 'idle', offers: ['start', 'skip'] },
  {
    runs: [run('a', 'completed'), run('b', 'running', { agent_id: 'otis' })],
    state: 'idle',
    offers: ['start', 'skip'],
  },
  { runs: [run('a', 'deferred')], state: 'queued', offers: ['start', 'skip'] },
  {
    runs: [run('a', 'queued'), run('b', 'waiting_local_directory')],
    state: 'starting',
    offers: ['after_run', 'restart', 'skip'],
  },
  { runs: [run('a', 'queued'), run('b', 'running')], state: 'running', offers: ['after_run', 'restart', 'skip'] },
  {
    runs: [run('a', 'dispatched'), run('b', 'running', { can_supplement: true })],
    state: 'running',
    offers: ['steer', 'after_run', 'restart', 'skip'],
  },
])('offers $offers to an agent that is $state', ({ runs, state, offers }) => {
  const found = agentRunState(runs, 'fern')
  expect(found.kind).toBe(state)
  expect(recipientActions(found, all)).toEqual(offers)
  // Without either ability the rest of the list must keep its order.
  expect(recipientActions(found, { canSteer: false, canRestart: false })).toEqual(
    offers.filter((action) => action !== 'steer' && action !== 'restart'),
  )
})

it('routes each agent by its action', () => {
  const recipient = (id: string, action: RecipientAction) => ({
    agent: { id, name: id, avatar_url: null, source: 'mention_agent' },
    action,
    state: { kind: 'running' as const, run: run(`run of ${id}`, 'running'), steerable: true },
  })
  // after_run appears in none of the expected lists, because it needs neither a stop nor a message
  // to the run.
  const actions: RecipientAction[] = ['skip', 'steer', 'restart', 'after_run']
  expect(recipientRouting(actions.map((action) => recipient(action, action)))).toEqual({
    suppressAgentIds: ['skip'],
    steerTaskIds: ['run of steer'],
    restartTaskIds: ['run of restart'],
  })
})
