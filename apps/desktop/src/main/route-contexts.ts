/*
 * Keeps the last valid route that each page reported, so that a crash record can say where the
 * page was.
 */
import type { RendererRouteContext } from '@quorvel/core/desktop/bridge.ts'
import type { WebContents } from 'electron'
import { sanitizeRendererRouteContext } from '../shared/route-context.ts'
import { hear } from './page-door.ts'

/**
 * Held weakly, so an entry doesn't keep its page in memory.
 */
const rendererRouteContexts = new WeakMap<WebContents, RendererRouteContext>()

/** Remembers a page's last reported route for the record of a crash. */
export function noteRoute(page: WebContents, report: unknown): void {
  const context = sanitizeRendererRouteContext(report)
  // A report that the sanitizer rejects leaves the earlier route in place.
  if (context) rendererRouteContexts.set(page, context)
}

export function diagnosticContextOf(page: WebContents): { desktopRoute?: RendererRouteContext } {
  // Without a route the key is left out, so the result can be merged into a record as it is.
  const desktopRoute = rendererRouteContexts.get(page)
  return desktopRoute ? { desktopRoute } : {}
}

export function registerRouteReports(): void {
  hear('renderer:route-context', (report, { page }) => noteRoute(page, report))
}
