import { shell } from 'electron'
import { parseUrl } from '../shared/parse-url.ts'
import { answer } from './page-door.ts'

/**
 * The only way to open a URL from a page with the system. Pages show content by users and agents, so only web
 * addresses are allowed: a `file:` URL or another program's scheme could start something on this machine.
 */
export function openExternalSafely(url: unknown): Promise<void> | undefined {
  if (isSafeExternalHttpUrl(url)) return shell.openExternal(url)
  console.warn(`[security] blocked openExternal: ${describeScheme(url)}`)
  return undefined
}

export function isSafeExternalHttpUrl(url: unknown): url is string {
  const scheme = parseUrl(url)?.protocol
  return scheme === 'http:' || scheme === 'https:'
}

/** Returns only the scheme for logs, because the rest of the URL may be private. */
export function describeScheme(url: unknown): string {
  const parsed = parseUrl(url)
  return parsed ? `scheme=${parsed.protocol}` : 'invalid URL'
}

export function registerExternalLinks(): void {
  answer('shell:open-external', (url) => openExternalSafely(url))
}
