import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { AgentApp, AppCatalogEntry, AppScope } from '../api/endpoints/connected-apps.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import { appAccountStatus, type AppAccountStatus } from './accounts.ts'
import { agentAppsOptions, appCatalogOptions, appsOverviewOptions } from './queries.ts'

export interface AgentAppRow {
  app: AgentApp
  /** Falls back to the slug when the catalog has no name. */
  name: string
  logo: string | undefined
  /** The status of the account that the agent would use in a run of the viewer. */
  status: AppAccountStatus
}

const noApps: readonly AgentApp[] = []
const noEntries: readonly AppCatalogEntry[] = []

/** An agent's apps with their names and account statuses. Works without the catalog, except for names and logos. */
export function useAgentApps(agentId: string, { enabled = true }: { enabled?: boolean } = {}) {
  const ws = useWorkspaceId()
  const isOn = enabled && ws !== ''
  const own = useQuery({ ...agentAppsOptions(ws, agentId), enabled: isOn })
  const overviewQuery = useQuery({ ...appsOverviewOptions(ws), enabled: isOn })
  const catalogQuery = useQuery({ ...appCatalogOptions(ws), enabled: isOn })
  const apps = own.data ?? noApps
  const catalog = catalogQuery.data?.apps ?? noEntries
  const overview = overviewQuery.data
  const entries = useMemo(() => new Map(catalog.map((entry) => [entry.slug, entry])), [catalog])
  const rows = useMemo(
    () =>
      apps.map((app): AgentAppRow => {
        const entry = entries.get(app.toolkit_slug)
        return {
          app,
          name: entry?.name || app.toolkit_slug,
          logo: entry?.logo,
          status: appAccountStatus(overview, app.account_scope as AppScope, app.toolkit_slug),
        }
      }),
    [apps, entries, overview],
  )
  return {
    rows,
    apps,
    overview,
    catalog,
    entries,
    isLoading: own.isLoading || overviewQuery.isLoading,
    isError: own.isLoadingError || overviewQuery.isLoadingError,
    /** Everything that a save needs has loaded. */
    isReady: own.isSuccess && overviewQuery.isSuccess,
    catalogQuery,
    appsQuery: own,
  }
}
