import { parseIssueWindowPath } from '../../shared/issue-window.ts'
import { parseUrl } from '../../shared/parse-url.ts'
import { parseWorkspaceSlug } from '../../shared/workspace-window.ts'

export type DeepLinkTarget =
  | { kind: 'other-instance' }
  | { kind: 'issue' | 'chat'; workspaceSlug: string; path: string }

const CHAT_SESSION_PATTERN = /^[0-9A-Za-z][0-9A-Za-z-]{0,63}$/
/** A dummy base for resolving paths. The ".invalid" domain can never exist. */
const placeholderOrigin = 'https://chat-link.invalid'

/** Parses the path of a workspace's chat page. Drops all parameters except the session. */
export function parseChatPath(value: string): { workspaceSlug: string; path: string } | undefined {
  try {
    const url = new URL(value, placeholderOrigin)
    const [, encodedSlug = '', page, ...rest] = url.pathname.split('/')
    const workspaceSlug = parseWorkspaceSlug(decodeURIComponent(encodedSlug))
    if (url.origin !== placeholderOrigin || !workspaceSlug || page !== 'chat' || rest.length > 0) return undefined
    const path = `/${workspaceSlug}/chat`
    const session = url.searchParams.get('session')
    if (session === null) return { workspaceSlug, path }
    return CHAT_SESSION_PATTERN.test(session) ? { workspaceSlug, path: `${path}?session=${session}` } : undefined
  } catch {
    return undefined // not a valid URL or percent encoding
  }
}

/**
 * Parses a link from another program, which contains the web address of an issue or chat. The address must belong
 * to the current server, because the same identifier means another issue on another server. The main process has
 * already checked the link's scheme.
 */
export function parseIssueDeepLink(value: string, appUrl: string): DeepLinkTarget | undefined {
  const link = parseUrl(value)
  const app = parseUrl(appUrl)
  const target = parseUrl(link?.searchParams.get('url') ?? '')
  if (!link || !app || !target || link.host !== 'open') return undefined
  const kind = { '/issue': 'issue', '/chat': 'chat' }[link.pathname]
  if (kind !== 'issue' && kind !== 'chat') return undefined
  if (!/^https?:$/.test(target.protocol) || target.username || target.password) return undefined

  const basePath = app.pathname.replace(/\/+$/, '')
  if (target.origin !== app.origin || !target.pathname.startsWith(`${basePath}/`)) return { kind: 'other-instance' }
  const appPath = target.pathname.slice(basePath.length) + target.search + target.hash
  const place = kind === 'issue' ? parseIssueWindowPath(appPath) : parseChatPath(appPath)
  return place && { kind, workspaceSlug: place.workspaceSlug, path: place.path }
}
