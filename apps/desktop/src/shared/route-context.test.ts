import { expect, it } from 'vitest'
import { sanitizeRendererRouteContext } from './route-context.ts'

const now = new Date(0)
const reportedAt = '1970-01-01T00:00:00.000Z'

it.each([
  [
    { surface: 'tab', path: ' /:slug/issues ', slug: 'acme' },
    { surface: 'tab', path: '/:slug/issues', reportedAt },
  ],
  [
    { surface: 'login', path: 'x'.repeat(600) },
    { surface: 'login', path: 'x'.repeat(512), reportedAt },
  ],
  [{ surface: 'elsewhere', path: '/' }, undefined],
  [{ surface: 'overlay', path: '  ' }, undefined],
  [{ surface: 'overlay', path: 5 }, undefined],
  [null, undefined],
])('keeps of %j what a crash note may tell', (report, kept) => {
  expect(sanitizeRendererRouteContext(report, now)).toEqual(kept)
})
