import { shell } from 'electron'
import { parseUrl } from '../shared/parse-url.ts'
import { answer } from './page-door.ts'

/**
 * The one road on which an address from a page reaches the system. Pages show what people and agents wrote, so only web
 * addresses pass: a `file:` address or another program's scheme could start something on this machine.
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

/** Names the scheme only: the rest of the address may tell something private. */
export function describeScheme(url: unknown): string {
  const parsed = parseUrl(url)
  return parsed ? `scheme=${parsed.protocol}` : 'invalid URL'
}

export function registerExternalLinks(): void {
  answer('shell:open-external', (url) => openExternalSafely(url))
}
