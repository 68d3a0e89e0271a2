import type { AppRequest } from '../api/endpoints/connected-apps.ts'
import { showExactly } from '../lib/show-exactly.ts'

/** How long a linked request stays highlighted. */
export const HIGHLIGHT_MS = 2400

/** Whether a request is for a team account, which only admins can connect. */
export const isTeamConnect = ({ kind, account_scope }: Pick<AppRequest, 'kind' | 'account_scope'>): boolean =>
  kind === 'connect' && account_scope === 'team'

/**
 * A request's arguments as JSON, for the person who approves them. The JSON is split at quotation marks and escaped line breaks, and
 * `showText` converts each part, so that each line of a text has its own reading direction.
 */
export const prettyArgs = (args: Record<string, unknown> | undefined, showText = showExactly): string =>
  JSON.stringify(args ?? {}, null, 2).replace(/\\[nr]|(?:[^"\\]|\\[^nr])+/g, (part) => showText(part))
