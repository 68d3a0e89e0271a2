import { parseIssueWindowPath } from '../../shared/issue-window.ts'
import { parseUrl } from '../../shared/parse-url.ts'
import { parseWorkspaceSlug } from '../../shared/workspace-window.ts'

export type DeepLinkTarget =
  | { kind: 'other-instance' }
  | { kind: 'issue' | 'chat'; workspaceSlug: string; path: string }

const CHAT_SESSION_PATTERN = /^[0-9A-Za-z][0-9A-Za-z-]{0,63}$/
/** Only there to resolve a path as a page would; the reserved ending belongs to nobody. */
const placeholderOrigin = 'https://chat-link.invalid'

/** The chat page of a workspace, with one session at most: the page reads nothing else from its address. */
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
    return undefined // no address, or a broken percent escape
  }
}

/**
 * What a link from outside wants to open. It carries the web address of an issue or a chat, which counts only on the server that
 * the window talks to: the same identifier is another issue elsewhere. The main process has checked the link's scheme, which an
 * installation can choose.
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
