import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Session } from 'electron'

/** Clears the browser's cache once, because earlier versions let it keep the server's responses, some of which contain keys. */
export function clearStoredResponses(session: Pick<Session, 'clearCache'>, userData: string): void {
  const done = join(userData, 'responses-cleared')
  if (existsSync(done)) return
  session
    .clearCache()
    .then(() => writeFileSync(done, ''))
    .catch((error: unknown) => console.warn('[cache] could not be cleared:', error))
}
