/*
 * Checks the cached agent list in two ways: how a single answered agent is merged into it, and
 * when it is polled. Each test has its own query client, and the polling test replaces the timers,
 * which are restored afterwards.
 */
import { environmentManager, QueryClient, QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import type { Agent } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { agentListOptions, cacheAgentResponse } from './agent-list.ts'

const agent = (id: string, fields: Partial<Agent> = {}): Agent => ({ id, workspace_id: 'ws', name: id, ...fields })

let cache: QueryClient
beforeEach(() => void (cache = new QueryClient()))
afterEach(() => {
  cache.clear()
  vi.useRealTimers()
})

const renamed = agent('b', { name: 'New name' })
// A list that was never loaded stays absent, while an empty one counts as loaded and takes the
// agent. A known agent is replaced in its place, whatever `insertIntoList` says.
it.each([
  { list: undefined, insertIntoList: true, left: undefined },
  { list: [], insertIntoList: true, left: ['New name'] },
  { list: [agent('a'), agent('b'), agent('c')], insertIntoList: false, left: ['a', 'New name', 'c'] },
  { list: [agent('a')], insertIntoList: true, left: ['a', 'New name'] },
  { list: [agent('a')], insertIntoList: false, left: ['a'] },
])('an answered agent makes $left of the list', ({ list, insertIntoList, left }) => {
  cache.setQueryData(workspaceKeys.agents('ws'), list)
  cacheAgentResponse(cache, 'ws', renamed, { insertIntoList })
  expect(cache.getQueryData<Agent[]>(workspaceKeys.agents('ws'))?.map(({ name }) => name)).toEqual(left)
  // The agent's own entry is written even if the list is left alone.
  expect(cache.getQueryData(workspaceKeys.agent('ws', 'b'))).toEqual(renamed)
})

it('is read every 30 seconds while a runtime may fall silent, once for all who show it', async () => {
  vi.useFakeTimers()
  environmentManager.setIsServer(() => false) // The query client treats Node as a server and doesn't poll there.
  const listAgents = vi.fn<() => Promise<Agent[]>>()
  listAgents.mockResolvedValue([agent('a', { runtime_availability: 'unstable' }), agent('b')])
  useFakeApi({ listAgents })
  // Three observers of one key share a single request, also when their intervals end together.
  const stops = [1, 2, 3].map(() => new QueryObserver(cache, agentListOptions('ws')).subscribe(() => {}))
  await vi.advanceTimersByTimeAsync(0)
  expect(listAgents).toHaveBeenCalledTimes(1)
  // The runtime is still online, but an archived agent is no reason to poll, so this second answer
  // ends it.
  listAgents.mockResolvedValue([agent('a', { runtime_availability: 'online', archived_at: '2026-01-01' })])
  await vi.advanceTimersByTimeAsync(30_010)
  expect(listAgents).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(listAgents).toHaveBeenCalledTimes(2)
  for (const stop of stops) stop()
})
