import type { AppRequest } from '../api/endpoints/connected-apps.ts'
import { showExactly } from '../lib/show-exactly.ts'

/** How long a linked request stays highlighted. */
export const HIGHLIGHT_MS = 2400

/** Whether a request is for a team account, which only admins can connect. */
export const isTeamConnect = ({ kind, account_scope }: Pick<AppRequest, 'kind' | 'account_scope'>): boolean =>
  kind === 'connect' && account_scope === 'team'

/** The arguments as JSON, as people approve them. Each line of a text has its own direction, which its first letter decides. */
export const prettyArgs = (args: Record<string, unknown> | undefined): string =>
  JSON.stringify(args ?? {}, null, 2).replace(
    /"((?:[^"\\]|\\.)*)"/g,
    (_, text: string) =>
      `"${text.replace(/(\\[nr])|(?:[^\\]|\\[^nr])+/g, (part, isBreak) => (isBreak ? part : showExactly(part)))}"`,
  )
