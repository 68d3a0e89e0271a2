import { QODER_REGIONS, type QoderConnection, type QoderConnectionInput } from '../api/endpoints/qoder.ts'

/** The default name of a connection. */
export const DEFAULT_NAME = 'Qoder Cloud Agents'

export type QoderRegion = keyof typeof QODER_REGIONS

export const regionOf = (baseUrl: string): QoderRegion => (baseUrl === QODER_REGIONS.cn ? 'cn' : 'global')

type SavedConnection = Pick<
  QoderConnection,
  'name' | 'baseUrl' | 'environmentId' | 'maxConcurrency' | 'runTimeoutMinutes'
>

/**
 * The request that saves a connection without changes. The server keeps the token and repositories, which responses
 * never contain.
 */
export const savedQoderInput = (saved: SavedConnection, fallbackName: string): QoderConnectionInput => ({
  name: saved.name || fallbackName,
  baseUrl: saved.baseUrl || QODER_REGIONS.global,
  environmentId: saved.environmentId,
  qoderToken: '',
  maxConcurrency: saved.maxConcurrency,
  runTimeoutMinutes: saved.runTimeoutMinutes,
})

/**
 * The list of repositories for a save, which replaces the stored one. An empty token keeps the stored token. Null in
 * `change` removes a repository.
 */
export function repositoryTokens(
  repositories: readonly string[],
  change: Record<string, string | null>,
): Record<string, string> {
  const tokens = new Map(repositories.map((address) => [address, '']))
  for (const [address, token] of Object.entries(change)) {
    if (token === null) tokens.delete(address)
    else tokens.set(address, token)
  }
  return Object.fromEntries(tokens)
}

/** Normalises a repository's URL in the same way as the server. */
export const repositoryKey = (address: string): string =>
  address
    .trim()
    .replace(/\/+$/, '')
    .replace(/\.git$/, '')
    .toLowerCase()

const GITHUB = 'https://github.com/'

/** Usually the owner and the name. */
export const repositoryLabel = (address: string): string =>
  address.startsWith(GITHUB) ? address.slice(GITHUB.length) : address
