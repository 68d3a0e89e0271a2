import type { RuntimeConfig, RuntimeConfigResult } from '@quorvel/core/desktop/bridge.ts'
import { isRecord } from '@quorvel/core/lib/is-record.ts'
import { parseUrl } from './parse-url.ts'

/** Parses and derives the server's addresses, for the main process and for the page on which users choose a server. */

export const LOCAL_DEV_RUNTIME_CONFIG: Readonly<RuntimeConfig> = Object.freeze({
  schemaVersion: 1,
  apiUrl: 'http://localhost:8080',
  wsUrl: 'ws://localhost:8080/ws',
  appUrl: 'http://localhost:3000',
})

/** The server addresses of a development run. Each can be unset. */
export interface DevServerSettings {
  apiUrl?: string | undefined
  wsUrl?: string | undefined
  appUrl?: string | undefined
}

/** The environment variables for these settings. Error messages mention them. */
export const devServerVariables = {
  apiUrl: 'QUORVEL_DEV_API_URL',
  wsUrl: 'QUORVEL_DEV_WS_URL',
  appUrl: 'QUORVEL_DEV_APP_URL',
} as const satisfies Record<keyof DevServerSettings, string>

const fault = (text: string) => new Error(`Invalid desktop runtime config: ${text}`)

function normalizeUrl(value: string, field: string, schemes: readonly [string, string]): string {
  const url = parseUrl(value.trim())
  if (!url) throw fault(`${field} must be a valid URL`)
  if (!schemes.includes(url.protocol.slice(0, -1))) throw fault(`${field} must use ${schemes.join(' or ')}`)
  return bare(url)
}

/** Removes query, fragment and trailing slashes, so that a path can be appended. */
function bare(url: URL): string {
  url.search = ''
  url.hash = ''
  return url.href.replace(/\/+$/, '')
}

/**
 * Also removes a user name and password. `fetch` rejects URLs that contain them, and the password would be stored
 * unencrypted and appear in logs and copied links.
 */
export function normalizeHttpUrl(value: string, field: string): string {
  const url = new URL(normalizeUrl(value, field, ['http', 'https']))
  url.username = ''
  url.password = ''
  return bare(url)
}

export const normalizeWsUrl = (value: string, field: string): string => normalizeUrl(value, field, ['ws', 'wss'])

export function deriveWsUrl(apiUrl: string): string {
  const url = new URL(apiUrl)
  if (url.protocol !== 'http:' && url.protocol !== 'https:') throw new Error('apiUrl must use http or https')
  url.protocol = url.protocol === 'https:' ? 'wss:' : 'ws:'
  url.pathname = `${url.pathname.replace(/\/$/, '')}/ws`
  return bare(url)
}

/** The web client of api.example.org is at example.org. Any other server serves its web client itself. */
export function deriveAppUrl(apiUrl: string): string {
  const url = new URL(apiUrl)
  if (url.hostname.startsWith('api.') && url.hostname.split('.').length >= 3) {
    url.hostname = url.hostname.slice('api.'.length)
    url.pathname = ''
  }
  return bare(url)
}

/** In local development the web client has its own port. */
export function deriveDevAppUrl(apiUrl: string): string {
  const local = ['localhost', '127.0.0.1'].includes(new URL(apiUrl).hostname)
  return local ? LOCAL_DEV_RUNTIME_CONFIG.appUrl : deriveAppUrl(apiUrl)
}

export function runtimeConfigFromDevEnv(env: DevServerSettings): RuntimeConfig {
  const apiUrl = normalizeHttpUrl(env.apiUrl || LOCAL_DEV_RUNTIME_CONFIG.apiUrl, devServerVariables.apiUrl)
  return {
    schemaVersion: 1,
    apiUrl,
    wsUrl: env.wsUrl ? normalizeWsUrl(env.wsUrl, devServerVariables.wsUrl) : deriveWsUrl(apiUrl),
    appUrl: env.appUrl ? normalizeHttpUrl(env.appUrl, devServerVariables.appUrl) : deriveDevAppUrl(apiUrl),
  }
}

/** Derives all addresses from the one that the user entered. */
export function runtimeConfigFromApiUrl(address: string): RuntimeConfig {
  const apiUrl = normalizeHttpUrl(address, 'apiUrl')
  return { schemaVersion: 1, apiUrl, wsUrl: deriveWsUrl(apiUrl), appUrl: deriveAppUrl(apiUrl) }
}

export function parseRuntimeConfig(raw: string): RuntimeConfig {
  const file = parseJson(raw)
  if (!isRecord(file)) throw fault('expected a JSON object')
  if (file['schemaVersion'] !== 1) throw new Error('Unsupported desktop runtime config schemaVersion: expected 1')

  const given = text(file['apiUrl'])
  if (given === undefined) throw fault('apiUrl must be a non-empty string')
  const appUrl = optionalText(file, 'appUrl')
  const wsUrl = optionalText(file, 'wsUrl')

  const apiUrl = normalizeHttpUrl(given, 'apiUrl')
  return {
    schemaVersion: 1,
    apiUrl,
    wsUrl: wsUrl === undefined ? deriveWsUrl(apiUrl) : normalizeWsUrl(wsUrl, 'wsUrl'),
    appUrl: appUrl === undefined ? deriveAppUrl(apiUrl) : normalizeHttpUrl(appUrl, 'appUrl'),
  }
}

function parseJson(raw: string): unknown {
  try {
    return JSON.parse(raw.replace(/^\uFEFF/, '')) // some editors on Windows write a byte order mark
  } catch (error) {
    const reason = error instanceof Error && error.message ? error.message : 'parse failed'
    throw new Error(`Invalid desktop runtime config JSON: ${reason}`, { cause: error })
  }
}

const text = (value: unknown) => (typeof value === 'string' && value.trim() ? value : undefined)

function optionalText(file: Record<string, unknown>, key: 'appUrl' | 'wsUrl'): string | undefined {
  if (!(key in file)) return undefined
  const value = text(file[key])
  if (value === undefined) throw fault(`${key} must be a non-empty string when set`)
  return value
}

/** The local storage key of the server address that a person chose on the sign-in page. */
export const SERVER_URL_KEY = 'quorvel_server_url'

/**
 * The configuration with which a page starts: that of the server chosen on this machine, otherwise what the main
 * process loaded.
 */
export function getInitialRuntimeConfig(
  loaded: RuntimeConfigResult,
  storage: { getItem(key: string): string | null; removeItem(key: string): void },
): RuntimeConfigResult {
  // An invalid configuration file is always reported, even if the user chose a server, because the user has to correct
  // it.
  if (!loaded.ok) return loaded
  const chosen = storage.getItem(SERVER_URL_KEY)
  if (!chosen) return loaded
  try {
    return { ok: true, config: runtimeConfigFromApiUrl(chosen) }
  } catch {
    storage.removeItem(SERVER_URL_KEY)
    return loaded
  }
}
