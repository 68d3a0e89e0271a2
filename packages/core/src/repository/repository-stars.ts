import { queryOptions } from '@tanstack/react-query'
import { isRecord } from '../lib/is-record.ts'

/** The product's public repository: its owner and name. */
const QUORVEL_GITHUB_REPO = 'quorvel/quorvel'

/** The configuration's values unless the server announces another repository. */
export const QUORVEL_GITHUB_URL = `https://github.com/${QUORVEL_GITHUB_REPO}`
export const QUORVEL_GITHUB_STARS_URL = `https://api.github.com/repos/${QUORVEL_GITHUB_REPO}`

const FRESH_MS = 6 * 60 * 60 * 1000

/**
 * Fetches the number of stars. Null on any error, because the number isn't important enough for a message. Sent without
 * credentials, because the URL belongs to another server.
 */
async function fetchGithubStars(url: string): Promise<number | null> {
  try {
    const answer = await fetch(url, { headers: { Accept: 'application/vnd.github+json' }, credentials: 'omit' })
    const body: unknown = answer.ok ? await answer.json() : null
    return isRecord(body) && typeof body['stargazers_count'] === 'number' ? body['stargazers_count'] : null
  } catch {
    return null
  }
}

/** The number of stars of the public repository. `url` is the configuration's `repositoryStarsUrl`. */
export const githubStarsOptions = (url: string) =>
  queryOptions({
    queryKey: ['github', 'stars', url],
    queryFn: () => fetchGithubStars(url),
    enabled: url !== '',
    staleTime: FRESH_MS,
    retry: false,
  })

const short = (count: number, unit: string) => `${count.toFixed(1).replace(/\.0$/, '')}${unit}`

/** Formats a number like code hosts do: 999, 1k, 37.6k, 1.2m. */
export function formatStarCount(count: number): string {
  if (count >= 1_000_000) return short(count / 1_000_000, 'm')
  return count >= 1000 ? short(count / 1000, 'k') : String(count)
}
