import { decodeUriPart } from '@quorvel/core/lib/decode-uri-part.ts'
import type { QueuedPushes } from '../shared/channels.ts'
import { parseUrl } from '../shared/parse-url.ts'
import { signInToken } from '../shared/sign-in-link.ts'

export type DeepLink = {
  [Kind in 'auth:token' | 'invite:open' | 'issue:open']: { kind: Kind; payload: QueuedPushes[Kind] }
}['auth:token' | 'invite:open' | 'issue:open']

/** Parses a link. Returns undefined for anything unknown, because any program can open such a link. */
export function parseDeepLink(link: string, protocol: string): DeepLink | undefined {
  const url = parseUrl(link)
  if (url?.protocol !== `${protocol}:` || !url.host) return undefined
  const place = url.host + url.pathname
  const token = signInToken(url)
  if (token) return { kind: 'auth:token', payload: { token, source: 'link' } }
  if (url.host === 'invite') {
    const id = decodeUriPart(url.pathname.slice(1))
    return id ? { kind: 'invite:open', payload: id } : undefined
  }
  // Only the page knows the server's web address, so it validates the URL inside the link.
  return place === 'open/issue' || place === 'open/chat' ? { kind: 'issue:open', payload: link } : undefined
}

/** Finds the link among the launch arguments, where Windows and Linux put it. */
export const linkAmong = (launchArguments: readonly string[], protocol: string): string | undefined =>
  launchArguments.find((argument) => argument.startsWith(`${protocol}://`))
