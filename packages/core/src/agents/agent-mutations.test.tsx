/*
 * Checks `useUpdateAgent` against a query cache and a faked API: the early write to the cache, its
 * rollback, and the write of the server's answer. Before each test the cache holds the same agent
 * twice, in the workspace's list and as a detail entry. `held` reads both copies, so one assertion
 * shows whether they still agree.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { Agent } from '../types/agent.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { useUpdateAgent } from './agent-mutations.ts'

const fox: Agent = { id: 'fox', workspace_id: 'ws', name: 'Fox', description: 'Old' }
const [list, detail] = [workspaceKeys.agents('ws'), workspaceKeys.agent('ws', 'fox')]

let cache: QueryClient
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  cache.setQueryData(list, [fox])
  cache.setQueryData(detail, fox)
})

const held = () => [cache.getQueryData<Agent[]>(list)?.[0], cache.getQueryData<Agent>(detail)]

it('shows a change at once, and takes it back when the server refuses it', async () => {
  const answer = Promise.withResolvers<Agent>()
  const updateAgent = vi.fn(() => answer.promise)
  useFakeApi({ updateAgent })
  const update = await runHook(cache, useUpdateAgent)
  const outcome = update.current.mutateAsync({ agentId: 'fox', changes: { name: 'Vixen', runtime_id: ' ' } })
  // A `runtime_id` of one space trims to an empty string, so the cache gets `runtime_bound:
  // false`. The request asserted below carries only the two fields that the caller gave.
  const changed = { ...fox, name: 'Vixen', runtime_id: ' ', runtime_bound: false }
  await expect.poll(held).toEqual([changed, changed])
  expect(updateAgent).toHaveBeenCalledWith('fox', { name: 'Vixen', runtime_id: ' ' })

  answer.reject(new Error('refused'))
  await expect(outcome).rejects.toThrow('refused')
  expect(held()).toEqual([fox, fox])
  expect(cache.getQueryState(list)?.isInvalidated).toBe(true)
})

it('leaves a list alone that was never loaded', async () => {
  cache.removeQueries({ queryKey: list })
  const saved = { ...fox, name: 'Vixen' }
  useFakeApi({ updateAgent: () => Promise.resolve(saved) })
  const update = await runHook(cache, useUpdateAgent)
  await update.current.mutateAsync({ agentId: 'fox', changes: { name: 'Vixen' } })
  // The updater has no list to map over and returns undefined. The answer must not start a list
  // either, since a list of one agent would look like the whole workspace.
  expect(held()).toEqual([undefined, saved])
})
