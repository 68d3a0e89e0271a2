import type { AppScope } from '../api/endpoints/connected-apps.ts'

/** Cache keys of connected apps. All entries of a workspace have the same prefix. */
export const connectedAppsKeys = {
  all: (ws: string) => ['connected-apps', ws] as const,
  overview: (ws: string) => ['connected-apps', ws, 'overview'] as const,
  catalog: (ws: string) => ['connected-apps', ws, 'catalog'] as const,
  calls: (ws: string) => ['connected-apps', ws, 'calls'] as const,
  issueCalls: (ws: string, issueId: string) => ['connected-apps', ws, 'calls', issueId] as const,
  activity: (ws: string, slug: string, scope: AppScope) => ['connected-apps', ws, 'activity', slug, scope] as const,
  impact: (ws: string, slug: string) => ['connected-apps', ws, 'impact', slug] as const,
  personalImpact: (ws: string, connectionId: string) =>
    ['connected-apps', ws, 'personal-impact', connectionId] as const,
  /** The app lists of all agents. */
  allAgentApps: (ws: string) => ['connected-apps', ws, 'agent'] as const,
  agentApps: (ws: string, agentId: string) => ['connected-apps', ws, 'agent', agentId] as const,
  /** The viewer's own pending requests, and those of every issue and chat. */
  requests: (ws: string) => ['connected-apps', ws, 'requests'] as const,
  myPendingRequests: (ws: string) => ['connected-apps', ws, 'requests', 'mine'] as const,
  issueRequests: (ws: string, issueId: string) => ['connected-apps', ws, 'requests', 'issue', issueId] as const,
  chatRequests: (ws: string, sessionId: string) => ['connected-apps', ws, 'requests', 'chat', sessionId] as const,
}

/** The cache key for whether the server has the integration service configured. It is the same for all workspaces. */
export const composioToolkitsKey = () => ['composio', 'toolkits'] as const
