import type { AgentApp, AgentAppInput, AppScope, AppsOverview } from '../api/endpoints/connected-apps.ts'
import { accountFor, appAccountStatus, type AppAccountStatus } from './accounts.ts'

/**
 * The account that a newly added app uses. The team account is only chosen when it is connected and the viewer manages
 * it, because others could not remove the app from the agent again.
 */
export function scopeForNewApp(overview: AppsOverview | undefined, slug: string, recommendedScope?: string): AppScope {
  const isTeamReady = overview?.can_manage === true && appAccountStatus(overview, 'team', slug) === 'connected'
  if (!isTeamReady) return 'personal'
  const hasOwn = accountFor(overview, 'personal', slug)?.status === 'active'
  return recommendedScope === 'personal' && hasOwn ? 'personal' : 'team'
}

/** The fields that a save sends for each app. */
export const toAgentAppInput = ({ toolkit_slug, account_scope, level }: AgentApp): AgentAppInput => ({
  toolkit_slug,
  account_scope,
  level,
})

/** An agent's whole app list with one app set to a scope, or removed when there is no scope. */
export function agentAppsWith(
  apps: readonly AgentAppInput[],
  slug: string,
  scope: AppScope | undefined,
): AgentAppInput[] {
  const others = apps.filter(({ toolkit_slug }) => toolkit_slug !== slug)
  if (!scope) return others
  const level = apps.find(({ toolkit_slug }) => toolkit_slug === slug)?.level ?? 'write'
  return [...others, { toolkit_slug: slug, account_scope: scope, level }]
}

/** Whether the viewer still has to connect their own account for an agent's app. */
export const needsViewerAccount = (scope: string, status: AppAccountStatus): boolean =>
  scope === 'personal' && status !== 'connected'
