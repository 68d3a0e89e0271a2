import type { AgentApp, AgentAppInput, AppScope, AppsOverview } from '../api/endpoints/connected-apps.ts'
import { accountFor, appAccountStatus, type AppAccountStatus } from './accounts.ts'

/**
 * Whose account a newly added app acts through. The team's only when it works and the viewer manages it: others could not take the app
 * off the agent again.
 */
export function scopeForNewApp(overview: AppsOverview | undefined, slug: string, recommendedScope?: string): AppScope {
  const isTeamReady = overview?.can_manage === true && appAccountStatus(overview, 'team', slug) === 'connected'
  if (!isTeamReady) return 'personal'
  const hasOwn = accountFor(overview, 'personal', slug)?.status === 'active'
  return recommendedScope === 'personal' && hasOwn ? 'personal' : 'team'
}

/** What a save sends for an app. The server knows the agent. */
export const toAgentAppInput = ({ toolkit_slug, account_scope, level }: AgentApp): AgentAppInput => ({
  toolkit_slug,
  account_scope,
  level,
})

/** An agent's whole app list with one app moved to an account or, without a scope, taken off. */
export function agentAppsWith(apps: readonly AgentApp[], slug: string, scope: AppScope | undefined): AgentAppInput[] {
  const others = apps.filter(({ toolkit_slug }) => toolkit_slug !== slug).map(toAgentAppInput)
  if (!scope) return others
  const level = apps.find(({ toolkit_slug }) => toolkit_slug === slug)?.level ?? 'write'
  return [...others, { toolkit_slug: slug, account_scope: scope, level }]
}

/** Whether an app of an agent still waits for the viewer to connect their own account. */
export const needsViewerAccount = (scope: string, status: AppAccountStatus): boolean =>
  scope === 'personal' && status !== 'connected'
