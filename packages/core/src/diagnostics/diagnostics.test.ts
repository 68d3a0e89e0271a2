import { expect, it } from 'vitest'
import { bucketDiagnosticPath, getDiagnosticRoute, setDiagnosticRoute } from './diagnostic-route.ts'

it.each([
  ['/', '/'],
  ['/acme', '/:slug'],
  ['/acme/issues/ACM-12?tab=runs#top', '/:slug/issues/:id'],
  ['/acme/agents/new', '/:slug/agents/new'],
  ['/acme/docs/folders/history', '/:slug/docs/:id/history'],
  ['/acme/secret-plan', '/:slug/*'],
  ['/acme/issues/ACM-12/what/ever', '/:slug/issues/*'],
  ['/invite/3f2a', '/invite/:id'],
  ['/workspaces/acme', '/workspaces/*'],
])('reports %s as %s', (path, route) => {
  expect(bucketDiagnosticPath(path)).toBe(route)
})

it('publishes a short text or nothing', () => {
  setDiagnosticRoute(`  /${'x'.repeat(300)}`)
  expect(getDiagnosticRoute()).toHaveLength(256)
  setDiagnosticRoute(' ')
  expect(getDiagnosticRoute()).toBeNull()
})
