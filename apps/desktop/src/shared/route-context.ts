import type { RendererRouteContext } from '@quorvel/core/desktop/bridge.ts'
import { recordOf } from '@quorvel/core/lib/is-record.ts'

const surfaces = ['login', 'overlay', 'tab'] as const
const longestPath = 512

/**
 * Parses the route that a page reports for crash diagnostics. All other fields are dropped, because they may
 * contain private names.
 */
export function sanitizeRendererRouteContext(value: unknown, now = new Date()): RendererRouteContext | undefined {
  const report = recordOf(value)
  const surface = surfaces.find((known) => known === report['surface'])
  const path = typeof report['path'] === 'string' ? report['path'].trim().slice(0, longestPath) : ''
  return surface && path ? { surface, path, reportedAt: now.toISOString() } : undefined
}
