import { isRecord } from '@quorvel/core/lib/is-record.ts'

/** Messages between a plugin's document and the application. They are a public contract: add to them, but never change or remove any. */
export const BRIDGE_CONNECT_MESSAGE = 'quorvel:plugin-surface-connect'
export const BRIDGE_PROTOCOL_VERSION = 2

export const SURFACE_ERROR_MESSAGE = 'quorvel:plugin-surface-error'
export const SURFACE_NAVIGATED_MESSAGE = 'quorvel:plugin-surface-navigated'
export const SURFACE_NAVIGATION_BLOCKED_MESSAGE = 'quorvel:plugin-surface-navigation-blocked'

export const ALLOWED_METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'] as const

export type BridgeRequest =
  | { id: string; kind: 'ui.resize'; height: number }
  | { id: string; kind: 'action'; method: (typeof ALLOWED_METHODS)[number]; path: string; body?: unknown }

/** Whatever comes out of a plugin's document is untrusted. */
export function isBridgeRequest(value: unknown): value is BridgeRequest {
  if (!isRecord(value) || typeof value['id'] !== 'string') return false
  const { kind, height, method, path } = value
  if (kind === 'ui.resize') return typeof height === 'number' && !Number.isNaN(height)
  return kind === 'action' && typeof path === 'string' && (ALLOWED_METHODS as readonly unknown[]).includes(method)
}

/** Allowed first path segments of the Action API. Hooks are left out, since only people may start them. */
const ALLOWED_FAMILIES = new Set(['context', 'issues', 'comments', 'tasks', 'agents', 'members', 'storage'])

/** Checks the normalised path, because "/context/../hooks/x" and "/context/%2e%2e/hooks/x" both lead to a hook. */
export function isAllowedPath(path: string): boolean {
  const address = `http://bridge.invalid${path}`
  if (!path.startsWith('/') || !URL.canParse(address)) return false
  const { host, pathname } = new URL(address)
  let segments: string[]
  try {
    segments = decodeURIComponent(pathname).split(/[/\\]/).slice(1)
  } catch {
    return false
  }
  const climbs = segments.some((segment) => segment === '.' || segment === '..')
  return host === 'bridge.invalid' && !climbs && ALLOWED_FAMILIES.has(segments[0] ?? '')
}
