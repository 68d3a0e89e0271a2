/*
 * Determines by running the event handlers which queries no realtime event refreshes, and compares
 * the result with a written list. It imports the modules that create query options, and calls
 * those functions with the same id that the sample event carries, so that handlers and queries
 * concern the same records. Each handler then runs against newly built cache entries, and a query
 * counts as refreshed if its entry was marked stale or removed. The queries left over must match
 * the list, and all but two of them need options that keep them from staying cached unchanged.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { UseQueryOptions } from '@tanstack/react-query'
import { expect, it, vi } from 'vitest'
import { createQueryClient } from '../platform/query-client.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import { families } from '../realtime/families.ts'
import type { Handler, Sync } from '../realtime/family.ts'

// Vitest hoists this call above the imports, so loggers that a module creates while loading are
// replaced too. The other exports stay real.
vi.mock(import('../logger.ts'), async (load) => {
  const original = await load()
  return { ...original, createLogger: () => original.noopLogger }
})

/** The id of every record in this test, so that each event concerns the records of all queries. */
const ID = 'x'

/** Contains the fields that event handlers need. */
const event = {
  id: ID,
  issue_id: ID,
  doc_id: ID,
  chat_session_id: ID,
  task_id: ID,
  initiator_user_id: ID,
  outcome: 'restored',
  status_changed: true,
  workspace: { id: ID },
}

/** They need more than ids, and events refresh them together with the other queries for the same records. */
const skipped = ['archivedInbox', 'issueSurfaceGantt', 'issueTableRowPage', 'storeThemeScreenshot']

/** All query options of this package, by the name of the function that creates them. */
async function findQueryOptions(): Promise<[string, UseQueryOptions][]> {
  const root = join(import.meta.dirname, '..')
  // The paths are relative to `root`, hence the `join` below. The pattern leaves out names such as
  // `a.test.ts` and `a.bench.ts`, and the text search avoids importing modules that create no
  // query options.
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test|\.bench)\.ts$/.test(file))
    .filter((file) => /\bqueryOptions\(|\binfiniteQueryOptions\(/.test(readFileSync(join(root, file), 'utf8')))
  const modules: Record<string, unknown>[] = await Promise.all(files.map((file) => import(join(root, file))))
  return modules.flatMap(Object.entries).flatMap(([name, create]): [string, UseQueryOptions][] => {
    // Entries of `skipped` are prefixes: `issueTableRowPage` also leaves out longer names that
    // start with it.
    if (!/^(?!use).*Options$/.test(name) || skipped.some((start) => name.startsWith(start))) return []
    // Fills up to seven parameters with the id, whatever their order. JavaScript ignores surplus
    // arguments.
    return [[name, create(...Array(7).fill(ID))]]
  })
}

it('lists the queries that no realtime event refreshes, and they are refetched by other means', async () => {
  vi.stubGlobal('document', { hasFocus: () => true })
  setCurrentWorkspace(ID, ID)
  const cache = createQueryClient()
  // A function can have a matching name without describing a query. Its result then has no
  // `queryKey`.
  const all = (await findQueryOptions()).filter(([, { queryKey }]) => queryKey)
  // `later` runs its work immediately, so that the marks it sets can be seen in the check below.
  const sync: Sync = { cache, userId: () => ID, notify() {}, later: (_about, _times, work) => work() }
  // Handlers stay in a list of pairs, because merging both groups into one object would lose a
  // handler when a type occurs in both.
  const handlers = families.flatMap(({ attach }) => {
    const { atOnce = {}, inBurst = {} } = attach?.(sync) ?? {}
    return [atOnce, inBurst].flatMap((group) => Object.entries<Handler>(group))
  })

  const refreshed = new Set<string>()
  for (const [type, handle] of handlers) {
    // `build` creates entries without observers, so `refresh` only marks them stale and sends no
    // request. Options with equal keys share one entry and are counted together.
    const queries = all.map(([, options]) => cache.getQueryCache().build(cache, cache.defaultQueryOptions(options)))
    await handle(event as never, { ws: ID, type, actorId: ID })
    // `queries` has the order of `all`, so the index leads back to the name. A removed entry
    // counts as well, because it has to be loaded again when next used.
    for (const [index, query] of queries.entries())
      if (query.state.isInvalidated || !cache.getQueryCache().get(query.queryHash)) refreshed.add(all[index]![0])
    // The next handler starts with unmarked entries and without data that this one wrote.
    cache.clear()
  }
  const others = all.filter(([name]) => !refreshed.has(name))

  // A new query belongs here if the server sends no event for its data. Its options then include `withoutEvents`.
  expect(others.map(([name]) => name).toSorted()).toEqual([
    'agentBuilderSessionListOptions',
    'agentBuilderSessionOptions',
    'appActivityOptions',
    'appCatalogOptions',
    'channelInstallationsOptions',
    'chatPinnedAgentsOptions',
    'chatQuickActionsPendingOptions',
    'cloudRuntimeNodeListOptions',
    'composioToolkitsOptions',
    'dashboardOptions',
    'dingtalkAgentGroupsOptions',
    'githubRepositoriesOptions',
    'githubStarsOptions',
    'issueEnvironmentCommandOptions',
    'issueSystemWakeupsOptions',
    'issueViewPreferenceOptions',
    'issueWakeupRunsOptions',
    'issueWakeupsOptions',
    'notificationPreferenceOptions',
    'pausedWakeupsOptions',
    'personalAppImpactOptions',
    'pluginInvocationsOptions',
    'pluginMCPToolsOptions',
    'pluginSurfaceLaunchOptions',
    'qoderAgentsOptions',
    'qoderOptions',
    'runtimeCapabilitiesOptions',
    'runtimeLocalSkillsOptions',
    'runtimeModelsOptions',
    'runtimeProfileListOptions',
    'runtimeRateLimitsOptions',
    'runtimeUsageByAgentOptions',
    'runtimeUsageOptions',
    'shareLinkListOptions',
    'sourceContextPreviewOptions',
    'storeThemesOptions',
    'taskContextReceiptOptions',
    'taskMessagesOptions',
    'teamAppImpactOptions',
    'vcsConnectionsOptions',
    'wakeupCountsOptions',
    'workspaceSystemWakeupsOptions',
    'workspaceWakeupSummariesOptions',
    'workspaceWakeupsInfiniteOptions',
  ])
  // True for data that would stay as first loaded: it never becomes stale, isn't polled and
  // outlives its screen. A missing `staleTime` counts as `Infinity`; the 5000 of `withoutEvents`
  // makes this false.
  const isKept = ({ staleTime, refetchInterval, gcTime }: UseQueryOptions) =>
    (staleTime ?? Infinity) === Infinity && refetchInterval === undefined && gcTime !== 0
  // Events write these two into the cache.
  const written = ['chatQuickActionsPendingOptions', 'taskMessagesOptions']
  expect(others.flatMap(([name, options]) => (isKept(options) ? name : [])).toSorted()).toEqual(written)
})
