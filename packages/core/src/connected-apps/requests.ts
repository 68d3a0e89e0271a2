import type { AppRequest } from '../api/endpoints/connected-apps.ts'

/** How long the request that a link led to stays ringed. */
export const HIGHLIGHT_MS = 2400

/** Whether a request asks for the workspace's own account of an app, which only admins connect. */
export const isTeamConnect = ({ kind, account_scope }: Pick<AppRequest, 'kind' | 'account_scope'>): boolean =>
  kind === 'connect' && account_scope === 'team'

export const prettyArgs = (args: Record<string, unknown> | undefined): string => JSON.stringify(args ?? {}, null, 2)
