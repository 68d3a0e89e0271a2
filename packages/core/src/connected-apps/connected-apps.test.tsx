import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '../api/api-error.ts'
import type { AgentAppInput, AppsOverview } from '../api/endpoints/connected-apps.ts'
import { configStore, resetConfigStore } from '../config/config-store.ts'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import { useComposioAvailable } from './availability.ts'
import { connectedAppsKeys } from './keys.ts'
import { useRestoreAppAccess, useUpdateAgentApps } from './mutations.ts'

let cache: QueryClient
beforeEach(() => {
  cache = createTestCache()
  setCurrentWorkspace('acme', 'ws')
  resetConfigStore()
})

const app = (toolkit_slug: string): AgentAppInput => ({ toolkit_slug, account_scope: 'team', level: 'write' })
const adding = (slug: string) => (apps: readonly AgentAppInput[]) => [...apps, app(slug)]
const owned = (agent_id: string, ...slugs: string[]) => slugs.map((slug) => ({ ...app(slug), agent_id }))
const overviewKey = connectedAppsKeys.overview('ws')
const shown = () =>
  cache.getQueryData<AppsOverview>(overviewKey)?.agent_apps.map((entry) => `${entry.agent_id} ${entry.toolkit_slug}`)
const listOf = (agent: string) =>
  cache
    .getQueryData<{ toolkit_slug: string }[]>(connectedAppsKeys.agentApps('ws', agent))
    ?.map(({ toolkit_slug }) => toolkit_slug)
const isStale = (key: readonly unknown[]) => cache.getQueryState(key)?.isInvalidated

it("shows an agent's new apps at once, and rolls back only that agent when the save fails", async () => {
  cache.setQueryData(overviewKey, { agent_apps: [...owned('fox', 'mail'), ...owned('owl', 'chat')] })
  cache.setQueryData(connectedAppsKeys.agentApps('ws', 'fox'), owned('fox', 'mail'))
  cache.setQueryData(workspaceKeys.agents('ws'), [])
  const answer = Promise.withResolvers<unknown>()
  useFakeApi({ listAgentApps: async () => ({ apps: [] }), updateAgentApps: () => answer.promise })
  const fox = await runHook(cache, () => useUpdateAgentApps('fox'))
  const failing = fox.current.mutateAsync(() => [])
  await expect.poll(shown).toEqual(['owl chat'])
  expect(listOf('fox')).toEqual([])
  answer.reject(new Error('refused'))
  await expect(failing).rejects.toThrow('refused')
  expect(shown()).toEqual(['fox mail', 'owl chat'])
  expect(listOf('fox')).toEqual(['mail'])
  expect([isStale(overviewKey), isStale(workspaceKeys.agents('ws'))]).toEqual([true, true])
})

it('saves the changes to an agent’s apps in order, and refetches the apps afterwards', async () => {
  cache.setQueryData(connectedAppsKeys.agentApps('ws', 'fox'), [])
  const sent: string[] = []
  const first = Promise.withResolvers<void>()
  let stored: AgentAppInput[] = []
  useFakeApi({
    listAgentApps: async () => ({ apps: stored }),
    async updateAgentApps(_agentId: string, { apps }: { apps: AgentAppInput[] }) {
      stored = apps
      sent.push(apps.map(({ toolkit_slug }) => toolkit_slug).join())
      if (sent.length === 1) await first.promise
    },
  })
  const save = await runHook(cache, () => useUpdateAgentApps('fox'))
  const saves = ['mail', 'chat'].map((slug) => save.current.mutateAsync(adding(slug)))
  await expect.poll(() => listOf('fox')).toEqual(['mail', 'chat'])
  await expect.poll(() => sent).toEqual(['mail'])
  first.resolve()
  await Promise.all(saves)
  expect(sent).toEqual(['mail', 'mail,chat'])
  expect(listOf('fox')).toEqual(['mail', 'chat'])
  expect(isStale(connectedAppsKeys.agentApps('ws', 'fox'))).toBe(true)
})

it('allows every kind of action again when an account is restored', async () => {
  const updateAppRules = vi.fn(() => Promise.resolve())
  const updateAppSettings = vi.fn(() => Promise.resolve())
  useFakeApi({ updateAppRules, updateAppSettings })
  const restore = await runHook(cache, useRestoreAppAccess)
  await restore.current.mutateAsync({ slug: 'mail', scope: 'team' })
  const rules = ['read', 'write', 'send', 'delete', 'share'].map((action_class) => ({ action_class, policy: 'allow' }))
  expect(updateAppRules).toHaveBeenCalledWith('mail', 'team', rules)
  await restore.current.mutateAsync({ catalog: true })
  expect(updateAppSettings).toHaveBeenCalledWith({ catalog_mode: 'all', allowed_toolkits: [] })
})

it.each([
  { response: 'the apps', isOn: true, isAvailable: true },
  { response: new ApiError('down', 500, 'Error'), isOn: true, isAvailable: true },
  { response: new ApiError('none', 503, 'Unavailable'), isOn: true, isAvailable: false },
  { response: new ApiError('none', 400, 'Bad', { code: 'composio_not_configured' }), isOn: true, isAvailable: false },
  { response: 'the apps', isOn: false, isAvailable: false },
])(
  'offers connected apps: $isAvailable, with the flag $isOn and $response',
  async ({ response, isOn, isAvailable }) => {
    const listAppCatalog = vi.fn(() => (response instanceof Error ? Promise.reject(response) : Promise.resolve({})))
    useFakeApi({ listAppCatalog })
    configStore.getState().setFeatureFlags({ composio_mcp_apps: isOn })
    const available = await runHook(cache, useComposioAvailable)
    await expect.poll(() => [listAppCatalog.mock.calls.length > 0, cache.isFetching()]).toEqual([isOn, 0])
    await expect.poll(() => available.current).toBe(isAvailable)
  },
)
