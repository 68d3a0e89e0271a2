/*
 * Leads the presence hooks through one cache whose task list is first pending, then failed, then
 * fetched again and at last filled. Each step starts from the state that the step before has left,
 * so their order matters.
 */
import { expect, it, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import type { AgentTask } from '../types/task.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { agentTaskSnapshotKeys } from './keys.ts'
import { useAgentPresenceDetail, useWorkspacePresenceMap } from './use-agent-presence.ts'

it('knows nothing until all lists are there or have failed, and then follows each agent by itself', async () => {
  const snapshot = Promise.withResolvers<never>()
  const listAgentTaskSnapshot = vi.fn(() => snapshot.promise)
  useFakeApi({
    listAgents: () => Promise.resolve(['fox', 'owl'].map((id) => ({ id, runtime_id: 'r' }))),
    listRuntimes: () => Promise.resolve([{ id: 'r', status: 'online' }]),
    listAgentTaskSnapshot,
  })
  const cache = createTestCache()
  const drawn = vi.fn<() => void>()
  const fox = await runHook(cache, () => useAgentPresenceDetail('ws', 'fox'))
  const owl = await runHook(cache, () => {
    drawn()
    return useAgentPresenceDetail('ws', 'owl')
  })
  const all = await runHook(cache, () => useWorkspacePresenceMap('ws'))
  const nowhere = await runHook(cache, () => useAgentPresenceDetail('', 'fox'))
  // Once the agents are in the cache, they can't be the reason for the loading state below. The
  // task list still is.
  await expect.poll(() => cache.getQueryData(workspaceKeys.agents('ws'))).toBeDefined()
  expect([fox.current, all.current.loading]).toEqual(['loading', true])
  snapshot.reject(new Error('down'))
  await expect.poll(() => fox.current).toMatchObject({ availability: 'online', workload: 'idle' })
  // A query that failed without data becomes pending again when it is refetched. The reading must
  // then keep the presence it had, although the new request never ends.
  listAgentTaskSnapshot.mockReturnValue(new Promise(() => {}))
  void cache.refetchQueries({ queryKey: agentTaskSnapshotKeys.list('ws') })
  await expect.poll(() => listAgentTaskSnapshot.mock.calls.length).toBe(2)
  expect(fox.current).toMatchObject({ availability: 'online' })

  drawn.mockClear()
  const run = { id: 't', agent_id: 'fox', status: 'running' } as AgentTask
  cache.setQueryData(agentTaskSnapshotKeys.list('ws'), [run])
  await expect.poll(() => fox.current).toMatchObject({ workload: 'working', runningCount: 1 })
  // The same object, not just an equal one, since both hooks read one shared map.
  expect(all.current.byAgent.get('fox')).toBe(fox.current)
  // Only fox got a run. Owl's new detail equals the old one, so its old object is kept and its
  // hook doesn't render again.
  expect([owl.current, drawn.mock.calls.length]).toMatchObject([{ workload: 'idle' }, 0])
  expect(nowhere.current).toBe('loading')
})
