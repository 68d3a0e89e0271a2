import type { AppCatalogEntry, AppScope, AppsOverview, TeamAppRequest } from '../api/endpoints/connected-apps.ts'
import {
  accountAction,
  accountFor,
  APP_SCOPES,
  appAccountStatus,
  teamRequestFor,
  viewerTeamAsk,
  type AppAccountStatus,
} from './accounts.ts'

/** The action on an app's card. Undefined when the account is connected or the viewer can only wait. */
export type AppCardAction =
  | { kind: 'set_up' }
  | { kind: 'connect'; scope: AppScope; reconnect: boolean }
  | { kind: 'ask_admin' | 'withdraw' }

export interface DirectoryApp {
  slug: string
  name: string
  /** Undefined for an app that is no longer in the catalog. */
  entry: AppCatalogEntry | undefined
  /** Whether the app is used through the team's account, the viewer's own, or both. */
  scopes: AppScope[]
  /** The most severe status of these accounts. */
  status: AppAccountStatus | undefined
  /** Whose account has that status. */
  statusScope: AppScope | undefined
  agentIds: string[]
  /** The open request for a team account of this app. Undefined once there is an account. */
  request: TeamAppRequest | undefined
  inUse: boolean
  needsAttention: boolean
  action: AppCardAction | undefined
}

export interface AppDirectory {
  inUse: DirectoryApp[]
  attention: DirectoryApp[]
  all: DirectoryApp[]
  /** Well-known apps that nobody uses yet. */
  popular: DirectoryApp[]
}

export const POPULAR_LIMIT = 8

/** Statuses that the viewer can fix rank above those that only others can. */
const SEVERITY: Record<AppAccountStatus, number> = {
  connected: 0,
  requested: 1,
  not_connected: 2,
  needs_reconnecting: 3,
}

export function cardAction(
  slug: string,
  status: AppAccountStatus | undefined,
  scope: AppScope | undefined,
  overview: AppsOverview,
  viewerId: string | null | undefined,
): AppCardAction | undefined {
  if (!status || !scope) return { kind: 'set_up' }
  const action = accountAction({
    scope,
    status,
    canManage: overview.can_manage,
    viewerAsk: scope === 'team' ? viewerTeamAsk(overview, slug, viewerId) : undefined,
  })
  if (action === 'connect' || action === 'reconnect')
    return { kind: 'connect', scope, reconnect: action === 'reconnect' }
  return action && { kind: action }
}

export function describeApp(
  slug: string,
  entry: AppCatalogEntry | undefined,
  overview: AppsOverview,
  viewerId: string | null | undefined,
): DirectoryApp {
  const uses = overview.agent_apps.filter(({ toolkit_slug }) => toolkit_slug === slug)
  const hasAccount = {
    team: accountFor(overview, 'team', slug) !== undefined,
    personal: accountFor(overview, 'personal', slug) !== undefined,
  }
  const isUsed = (scope: AppScope) => uses.some(({ account_scope }) => account_scope === scope)
  const request = hasAccount.team ? undefined : teamRequestFor(overview, slug)

  const scopes = APP_SCOPES.filter(
    (scope) => hasAccount[scope] || isUsed(scope) || (scope === 'team' && request !== undefined),
  )
  let status: AppAccountStatus | undefined
  let statusScope: AppScope | undefined
  let needsAttention = overview.can_manage && request !== undefined
  for (const scope of scopes) {
    const next = appAccountStatus(overview, scope, slug)
    if (next === 'needs_reconnecting' || (next !== 'connected' && isUsed(scope))) needsAttention = true
    if (status !== undefined && SEVERITY[next] <= SEVERITY[status]) continue
    status = next
    statusScope = scope
  }

  return {
    slug,
    name: entry?.name || slug,
    entry,
    scopes,
    status,
    statusScope,
    agentIds: [...new Set(uses.map(({ agent_id }) => agent_id))],
    request,
    inUse: hasAccount.team || hasAccount.personal || uses.length > 0,
    needsAttention,
    action: cardAction(slug, status, statusScope, overview, viewerId),
  }
}

interface AppDirectorySource {
  /** The result of `useViewerAppsOverview`, which leaves out agent apps that don't concern the viewer. */
  overview: AppsOverview
  /** All apps that can be connected. An empty list is enough if only the apps in use are needed. */
  catalog: readonly AppCatalogEntry[]
  viewerId: string | null | undefined
}

/** Sorts a workspace's apps into the lists of the apps page. */
export function buildAppDirectory({ overview, catalog, viewerId }: AppDirectorySource): AppDirectory {
  const entries = new Map(catalog.map((entry) => [entry.slug, entry]))
  const accounts = [...overview.team, ...overview.personal].filter(({ status }) => status !== 'revoked')
  const slugs = new Set([
    ...entries.keys(),
    ...accounts.map(({ toolkit_slug }) => toolkit_slug),
    ...overview.agent_apps.map(({ toolkit_slug }) => toolkit_slug),
  ])
  const apps = [...slugs].map((slug) => describeApp(slug, entries.get(slug), overview, viewerId))

  const { compare } = new Intl.Collator()
  const byName = apps.toSorted((one, other) => compare(one.name, other.name))
  const attention = byName.filter(({ needsAttention }) => needsAttention)
  const inCatalog = apps.filter(({ entry }) => entry)
  return {
    inUse: [...attention, ...byName.filter(({ needsAttention }) => !needsAttention)].filter(({ inUse }) => inUse),
    attention,
    all: [...inCatalog, ...byName.filter(({ entry }) => !entry)],
    popular: inCatalog
      .filter(({ entry, inUse, request }) => entry?.curated && !inUse && !request)
      .slice(0, POPULAR_LIMIT),
  }
}
