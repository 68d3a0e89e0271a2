import { api } from '../api/client.ts'
import { isRecord } from '../lib/is-record.ts'

/** The URL for releases of the command-line tool, set at build time. A relative path refers to the server. */
const GITHUB_RELEASES_URL: string =
  import.meta.env['VITE_TOOL_RELEASES'] || 'https://api.quorvel.example/repos/quorvel/cli/releases/latest'

const CACHE_TTL_MS = 10 * 60_000

let cached: { version: string; fetchedAt: number } | undefined

/** The latest version of the command-line tool. Undefined if the request fails. */
export async function fetchLatestVersion(): Promise<string | undefined> {
  if (cached && Date.now() - cached.fetchedAt < CACHE_TTL_MS) return cached.version
  try {
    // Uses `fetch` instead of the API client, so that the access token isn't sent to another server.
    const answer = await fetch(new URL(GITHUB_RELEASES_URL, api.getBaseUrl()), {
      headers: { Accept: 'application/vnd.github+json' },
    })
    if (!answer.ok) return undefined
    const release: unknown = await answer.json()
    const version = isRecord(release) ? release['tag_name'] : undefined
    if (typeof version !== 'string' || !version) return undefined
    cached = { version, fetchedAt: Date.now() }
    return version
  } catch {
    return undefined
  }
}
