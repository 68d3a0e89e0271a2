import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { AppCatalogEntry, AppRequest, AppScope, AppsOverview } from '@quorvel/core/api/endpoints/connected-apps.ts'
import { appAccountStatus, teamRequestFor, type AppAccountStatus } from '@quorvel/core/connected-apps/accounts.ts'
import { myPendingAppRequestsOptions } from '@quorvel/core/connected-apps/queries.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { AccountRowApp } from './account-dialogs.tsx'

export interface AccountRows {
  team: AccountRowApp[]
  personal: AccountRowApp[]
  /** Requests from agents that need the viewer's own account. */
  waiting: AppRequest[]
}

/** Slugs of the apps to list for an owner: those with an account, used by agents, or requested. */
export function accountSlugs(
  overview: AppsOverview,
  scope: AppScope,
  waiting: readonly Pick<AppRequest, 'toolkit_slug'>[],
): string[] {
  const accounts = overview[scope].filter(({ status }) => status !== 'revoked')
  const uses = overview.agent_apps.filter(({ account_scope }) => account_scope === scope)
  const wanted = scope === 'team' ? (overview.team_requests ?? []) : waiting
  return [...new Set([...accounts, ...uses, ...wanted].map(({ toolkit_slug }) => toolkit_slug))]
}

/** Sort order: accounts that need attention come first. */
const RANK: Record<AppAccountStatus, number> = { needs_reconnecting: 0, requested: 1, not_connected: 2, connected: 3 }

export function useAccountRows(overview: AppsOverview | undefined, catalog: readonly AppCatalogEntry[]): AccountRows {
  const { data } = useQuery(myPendingAppRequestsOptions(useWorkspaceId()))
  return useMemo(() => {
    const waiting = (data ?? []).filter(
      ({ kind, status, account_scope }) => kind === 'connect' && status === 'pending' && account_scope === 'personal',
    )
    const entries = new Map(catalog.map((entry) => [entry.slug, entry]))
    const { compare } = new Intl.Collator()
    const rowsOf = (scope: AppScope): AccountRowApp[] => {
      if (!overview) return []
      const rank = (slug: string) => RANK[appAccountStatus(overview, scope, slug)]
      return accountSlugs(overview, scope, waiting)
        .map((slug) => ({ slug, name: entries.get(slug)?.name || slug, logo: entries.get(slug)?.logo }))
        .toSorted((one, other) => rank(one.slug) - rank(other.slug) || compare(one.name, other.name))
    }
    return { team: rowsOf('team'), personal: rowsOf('personal'), waiting }
  }, [overview, catalog, data])
}

/** Returns a text that names the agents which use an account or, while it isn't connected, wait for it. */
export function useUsage(overview: AppsOverview, waiting: readonly AppRequest[]) {
  const { t } = useT('settings')
  const { getAgentName } = useActorName()
  const namesOf = (ids: (string | undefined)[]) =>
    [...new Set(ids)].flatMap((id) => (id ? getAgentName(id) : [])).join(', ')
  return (scope: AppScope, slug: string): string | undefined => {
    const needing = namesOf(
      scope === 'team'
        ? (teamRequestFor(overview, slug)?.agent_ids ?? [])
        : waiting.flatMap(({ toolkit_slug, agent_id }) => (toolkit_slug === slug ? agent_id : [])),
    )
    if (needing && appAccountStatus(overview, scope, slug) !== 'connected')
      return t(($) => $.connected_apps.accounts_page.needed_by, { agents: needing })
    const using = namesOf(
      overview.agent_apps.flatMap(({ toolkit_slug, account_scope, agent_id }) =>
        toolkit_slug === slug && account_scope === scope ? agent_id : [],
      ),
    )
    return using ? t(($) => $.connected_apps.accounts_page.used_by, { agents: using }) : undefined
  }
}
