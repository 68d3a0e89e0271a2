/*
 * Checks how actors get their names, initials and avatars, and who can be given work, mostly
 * through the hook and in one test also through the plain resolver. Each test starts with a new
 * query cache and the workspace 'ws', supplies lists through the cache or a faked API, and runs
 * the hook on that cache. `actors.current` holds the latest result, so tests that change data
 * afterwards read it again inside a poll.
 */
import type { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { configStore, resetConfigStore } from '../config/config-store.ts'
import { PLUGINS_V1_FLAG } from '../config/feature-flags.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { buildActorNameResolver } from './actor-names.ts'
import { useActorName } from './use-actor-name.ts'

/**
 * The membership id differs from the user id, so a look-up by the wrong one shows. The double
 * space yields an empty word that initials must skip: "Ann", "", "Marie", "Lee" gives "AM".
 */
const ann = { id: 'membership', user_id: 'ann', name: 'Ann  Marie Lee', avatar_url: '/ann.png' }
const fox = { id: 'fox', name: 'Fox', avatar_url: 'emoji:🦊' }
const lists = { members: [ann], agents: [fox, { id: 'blank', name: '' }], squads: [{ id: 'crew', name: 'Crew' }] }

let cache: QueryClient
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
})
// Without this, the plugin flag set in the last test would stay on in the shared store.
afterEach(resetConfigStore)

// A found actor keeps even an empty name, since only a missing one falls back. A type without a
// list is called "System", except 'system' itself.
it.each([
  ['member', 'ann', 'Ann  Marie Lee', 'AM'],
  ['member', 'membership', 'Unknown', 'U'],
  ['agent', 'fox', 'Fox', 'F'],
  ['agent', 'blank', '', ''],
  ['agent', 'gone', 'Unknown Agent', 'UA'],
  ['squad', 'gone', 'Unknown Squad', 'US'],
  ['plugin', 'gone', 'Plugin', 'P'],
  ['system', '', 'Quorvel', 'Q'],
  ['constructor', '', 'System', 'S'],
])('the %s %j is called %j, in short %j', async (type, id, name, initials) => {
  for (const kind of ['members', 'agents', 'squads'] as const)
    cache.setQueryData(workspaceKeys[kind]('ws'), lists[kind])
  useFakeApi({ getBaseUrl: () => 'https://server' })
  const actors = await runHook(cache, useActorName)
  expect([buildActorNameResolver(lists)(type, id), actors.current.getActorName(type, id)]).toEqual([name, name])
  expect(actors.current.getActorInitials(type, id)).toBe(initials)
  // The override wins even over an actor that is in the lists.
  expect(actors.current.getActorInitials(type, id, 'Somebody')).toBe('S')
})

it('of two entries with one id, the resolver takes the later one and the look-up by kind the first', async () => {
  const agents = [fox, { ...fox, name: 'Vixen' }]
  useFakeApi({ getBaseUrl: () => 'https://server' })
  cache.setQueryData(workspaceKeys.agents('ws'), agents)
  const { current } = await runHook(cache, useActorName)
  // The index by id keeps the last duplicate. Because it is then smaller than the list, a second
  // index is built from the reversed list, where the first entry wins.
  expect([current.getActorName('agent', 'fox'), current.getAgentName('fox')]).toEqual(['Vixen', 'Fox'])
})

it('follows the lists, and stays the same while nobody has another name or picture', async () => {
  // Held open so that the members can be seen loaded while the agents are still pending.
  const agents = Promise.withResolvers<unknown>()
  useFakeApi({
    getBaseUrl: () => 'https://server/',
    listMembers: () => Promise.resolve([ann]),
    listAgents: () => agents.promise,
    listSquads: () => Promise.reject(new Error('down')),
  })
  const actors = await runHook(cache, useActorName)
  await expect.poll(() => actors.current.getActorAvatarUrl('member', 'ann')).toBe('https://server/ann.png')
  // Undefined rather than false, because a list that hasn't loaded can't rule anybody out.
  expect(actors.current.hasActor('agent', 'fox')).toBeUndefined()
  agents.resolve([fox])
  await expect.poll(() => actors.current.hasActor('agent', 'fox')).toBe(true)
  // The agents have loaded without 'x', while the squads failed and stay unknown. 'system' needs
  // no list, and 'robot' is no known type.
  expect(['agent', 'squad', 'system', 'robot'].map((type) => actors.current.hasActor(type, 'x'))).toEqual([
    false,
    undefined,
    true,
    false,
  ])

  const before = actors.current
  // A status is not a shown field, so this write alone must not replace the agent directory. The
  // member's new name below gives the poll something to wait for.
  cache.setQueryData(workspaceKeys.agents('ws'), [{ ...fox, status: 'working' }])
  cache.setQueryData(workspaceKeys.members('ws'), [{ ...ann, name: 'Ann Lee' }])
  await expect.poll(() => actors.current.getMemberName('ann')).toBe('Ann Lee')
  // This function belongs to the agent directory, so its identity shows that the directory was
  // kept although the result as a whole is new.
  expect(actors.current.getAgentName).toBe(before.getAgentName)
})

it('offers no archived agents and squads, and no former members, as assignees', async () => {
  const archived_at = '2026-05-04T10:00:00Z'
  cache.setQueryData(workspaceKeys.members('ws'), [ann])
  cache.setQueryData(workspaceKeys.agents('ws'), [fox, { id: 'old', name: 'Old', archived_at }])
  const squads = [
    { id: 'crew', leader_id: 'fox' },
    { id: 'led by the archived agent', leader_id: 'old' },
    { id: 'archived', leader_id: 'fox', archived_at },
  ]
  cache.setQueryData(workspaceKeys.squads('ws'), squads)
  useFakeApi({ getBaseUrl: () => 'https://server' })
  const { current } = await runHook(cache, useActorName)
  const able = (type: string, ids: string[]) => ids.filter((id) => current.takesWork(type, id))
  expect(able('member', ['ann', 'gone'])).toEqual(['ann'])
  expect(able('agent', ['fox', 'old', 'gone'])).toEqual(['fox'])
  // The second squad isn't archived itself, but a squad takes work only if its leader does.
  expect(able('squad', [...squads.map(({ id }) => id), 'gone'])).toEqual(['crew'])
})

it('reads plugins only while the server has them', async () => {
  const listPluginInstallations = vi.fn(() => Promise.resolve({ plugins: [{ id: 'p', name: 'Deploys' }] }))
  const none = () => Promise.resolve([])
  useFakeApi({ listMembers: none, listAgents: none, listSquads: none, listPluginInstallations })
  const actors = await runHook(cache, useActorName)
  expect([actors.current.getActorName('plugin', 'p'), actors.current.hasActor('plugin', 'p')]).toEqual([
    'Plugin',
    undefined,
  ])
  expect(listPluginInstallations).not.toHaveBeenCalled()
  // The hook follows the config store, so setting the flag is enough to start the request.
  configStore.getState().setFeatureFlags({ [PLUGINS_V1_FLAG]: true })
  await expect.poll(() => actors.current.getActorName('plugin', 'p')).toBe('Deploys')
  expect(actors.current.hasActor('plugin', 'p')).toBe(true)
})
