import type { RendererRouteContext } from '@quorvel/core/desktop/bridge.ts'

const surfaces = ['login', 'overlay', 'tab'] as const
const longestPath = 512

/** The route that a page reports for crash diagnostics. Fields beside these two are not kept: they may name people's things. */
export function sanitizeRendererRouteContext(value: unknown, now = new Date()): RendererRouteContext | undefined {
  if (typeof value !== 'object' || value === null) return undefined
  const report = value as { surface?: unknown; path?: unknown }
  const surface = surfaces.find((known) => known === report.surface)
  const path = typeof report.path === 'string' ? report.path.trim().slice(0, longestPath) : ''
  return surface && path ? { surface, path, reportedAt: now.toISOString() } : undefined
}
