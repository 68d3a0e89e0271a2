import type { AppAccount, AppScope, AppsOverview, TeamAppRequest } from '../api/endpoints/connected-apps.ts'

/** The kinds of accounts that an app can have, in display order. */
export const APP_SCOPES: readonly AppScope[] = ['team', 'personal']

/** Kinds of action that an agent can take through an account, in display order. */
export const CLASSES = ['read', 'write', 'send', 'delete', 'share'] as const

export type AppAccountStatus = 'connected' | 'needs_reconnecting' | 'requested' | 'not_connected'

/** What the viewer can do about an account that isn't connected. */
export type AccountAction = 'connect' | 'reconnect' | 'ask_admin' | 'withdraw'

/**
 * "asked": the viewer has requested the team account and can withdraw that. "waiting": only one of their runs needs it.
 */
export type ViewerTeamAsk = 'asked' | 'waiting'

/**
 * Returns the account that is connected to an app. Ignores revoked accounts, which can be neither used nor
 * disconnected.
 */
export const accountFor = (overview: AppsOverview | undefined, scope: AppScope, slug: string): AppAccount | undefined =>
  overview?.[scope].find(({ toolkit_slug, status }) => toolkit_slug === slug && status !== 'revoked')

export const teamRequestFor = (
  // Older servers send no team requests.
  overview: { team_requests?: TeamAppRequest[] } | undefined,
  slug: string,
): TeamAppRequest | undefined => overview?.team_requests?.find(({ toolkit_slug }) => toolkit_slug === slug)

export function viewerTeamAsk(
  overview: AppsOverview | undefined,
  slug: string,
  viewerId: string | null | undefined,
): ViewerTeamAsk | undefined {
  const request = teamRequestFor(overview, slug)
  if (!request || !viewerId) return undefined
  if ((request.asked_by ?? request.requested_by).includes(viewerId)) return 'asked'
  return request.requested_by.includes(viewerId) ? 'waiting' : undefined
}

export function appAccountStatus(overview: AppsOverview | undefined, scope: AppScope, slug: string): AppAccountStatus {
  const status = accountFor(overview, scope, slug)?.status
  if (status === 'active') return 'connected'
  if (status === 'expired') return 'needs_reconnecting'
  return scope === 'team' && teamRequestFor(overview, slug) ? 'requested' : 'not_connected'
}

interface AccountSituation {
  scope: AppScope
  status: AppAccountStatus
  /** Whether the viewer manages the team's accounts. */
  canManage: boolean
  viewerAsk?: ViewerTeamAsk | undefined
}

export function accountAction({ scope, status, canManage, viewerAsk }: AccountSituation): AccountAction | undefined {
  if (status === 'connected') return undefined
  if (scope === 'personal' || canManage) return status === 'needs_reconnecting' ? 'reconnect' : 'connect'
  if (viewerAsk === 'waiting') return undefined
  return viewerAsk === 'asked' ? 'withdraw' : 'ask_admin'
}
