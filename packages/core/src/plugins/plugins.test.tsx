/*
 * Tests which cache entries a write to a plugin or tool server makes stale, how plugin frames get
 * their launches, and which events complete a GitHub connection. The cache tests start from a new
 * `QueryClient`, fake the API calls, run a hook and read the result through `isStale`. The
 * connection tests use a global store instead, so each case begins its own connection and resets
 * it at the end.
 */
import { QueryObserver, type QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { useGitHubConnectionStore } from '../source-control/github-connection-store.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import {
  agentMcpServerKeys,
  useDeleteWorkspaceMcpServer,
  useRemoveAgentMcpServer,
  useUpdateWorkspaceMcpServer,
} from '../tool-servers/tool-server-data.ts'
import { pluginKeys } from './plugin-keys.ts'
import { useInvokePluginHook, useSetPluginEnabled } from './plugin-mutations.ts'
import { pluginSurfaceLaunchOptions } from './plugin-queries.ts'

let cache: QueryClient
beforeEach(() => void (cache = createTestCache()))
const isStale = (key: readonly unknown[]) => cache.getQueryState(key)?.isInvalidated

it('each frame of a plugin launches by itself, and leaves nothing behind', async () => {
  let launches = 0
  // The counter makes each answer different. If both frames shared one cache entry, they would
  // both show `launch-1`.
  useFakeApi({ getPluginSurfaceLaunch: () => Promise.resolve({ url: `launch-${(launches += 1)}`, bridge_token: '' }) })
  const frames = ['one', 'two'].map(
    (frame) => new QueryObserver(cache, pluginSurfaceLaunchOptions('ws', 'p', 'panel', 'v1', frame, 'issue')),
  )
  const stops = frames.map((frame) => frame.subscribe(() => {}))
  await expect.poll(() => frames.map((frame) => frame.getCurrentResult().data?.url)).toEqual(['launch-1', 'launch-2'])
  // With a `gcTime` of 0, an entry goes once its last observer has left. The removal is not
  // immediate, hence the poll.
  for (const stop of stops) stop()
  await expect.poll(() => cache.getQueryCache().getAll()).toEqual([])
})

it('a change of a plugin refreshes all that is known of plugins, and a call of a hook nothing', async () => {
  const invokePluginHook = vi.fn(() => Promise.resolve({ status: 'ok' }))
  useFakeApi({ setPluginEnabled: () => Promise.reject(new Error('refused')), invokePluginHook })
  for (const key of [pluginKeys.packages('ws'), pluginKeys.packages('other')]) cache.setQueryData(key, [])
  const invoke = await runHook(cache, useInvokePluginHook)
  await invoke.current.mutateAsync({ installationId: 'p', hookKey: 'h', trigger: 'manual', issueId: 'i' })
  expect(invokePluginHook).toHaveBeenCalledWith('p', 'h', { trigger: 'manual', issue_id: 'i' })
  // Checked before the second hook runs, because that one is expected to make the same entry
  // stale.
  expect(isStale(pluginKeys.packages('ws'))).toBe(false)
  const enable = await runHook(cache, () => useSetPluginEnabled('ws'))
  // A refused write must refresh too. The entry of `other` has a different key prefix and stays
  // fresh.
  await expect(enable.current.mutateAsync({ installationId: 'p', enabled: true })).rejects.toThrow('refused')
  expect([isStale(pluginKeys.packages('ws')), isStale(pluginKeys.packages('other'))]).toEqual([true, false])
})

it("a tool server's change reaches the agents that have it", async () => {
  const done = () => Promise.resolve({})
  useFakeApi({ deleteWorkspaceMcpServer: done, updateWorkspaceMcpServer: done, removeAgentMcpServer: done })
  const known = [workspaceKeys.mcpServers('ws'), agentMcpServerKeys.of('fox'), agentMcpServerKeys.of('owl')]
  const staleAfter = async (write: Promise<unknown>) => {
    // Setting data also clears the invalidated mark, so each write is judged alone and not by what
    // the one before it left.
    for (const key of known) cache.setQueryData(key, [])
    await write
    return known.map(isStale)
  }
  const removal = await runHook(cache, () => useDeleteWorkspaceMcpServer('ws'))
  const update = await runHook(cache, () => useUpdateWorkspaceMcpServer('ws'))
  const taking = await runHook(cache, () => useRemoveAgentMcpServer('fox'))
  expect(await staleAfter(removal.current.mutateAsync('s'))).toEqual([true, true, true])
  expect(await staleAfter(update.current({ serverId: 's', name: 'New' }))).toEqual([true, true, true])
  // The order is that of `known`: taking the server from `fox` leaves the workspace's list and
  // `owl` fresh.
  expect(await staleAfter(taking.current.mutateAsync('s'))).toEqual([false, true, false])
})

const installed = (workspace_id: string, connection_id?: string) => ({
  installation: { id: 'new', workspace_id },
  connection_id,
})
// Each row holds the end of the title, the connection id given to `begin`, the event, and the
// installation id expected afterwards. An empty expected id means that the event was ignored.
it.each([
  ['ours', 'c', installed('ws', 'c'), 'new'],
  ['of another workspace', 'c', installed('other', 'c'), ''],
  ['begun by somebody else', 'c', installed('ws', 'd'), ''],
  ['any, when nobody gave the connection an id', '', installed('ws', 'd'), 'new'],
  ['without sense', 'c', { installation: 1 }, ''],
])('an installation that is %s', (_whose, connectionId, event, installationID) => {
  const store = useGitHubConnectionStore.getState()
  store.begin('ws', connectionId)
  store.complete(event)
  // This event carries the right connection id but another workspace, so it must neither replace
  // an accepted installation nor complete a connection that is still open.
  store.complete({ ...installed('ws', connectionId), installation: { id: 'later', workspace_id: 'other' } })
  expect(useGitHubConnectionStore.getState().connection).toMatchObject({ workspaceID: 'ws', installationID })
  // A reset for another workspace must leave this connection alone.
  store.reset('other')
  expect(useGitHubConnectionStore.getState().connection).not.toBeNull()
  store.reset('ws')
  expect(useGitHubConnectionStore.getState().connection).toBeNull()
})
