/*
 * Checks the shortening of titles and line counts, mostly at its edges.
 */
import { expect, it } from 'vitest'
import { formatPullRequestDiffCount, stripIssueKeyFromTitle } from './pull-request-texts.ts'

it.each([
  ['QRV-12: Fix the sync', 'Fix the sync'],
  [' qrv-12 Fix the sync', 'Fix the sync'],
  ['Fix the sync (qrv-12) ', 'Fix the sync'],
  ['QRV-123 Another issue', 'QRV-123 Another issue'],
  ['QRV-12:', 'QRV-12:'],
])('shortens the title %j to %j', (title, shown) => {
  expect(stripIssueKeyFromTitle(title, 'QRV-12')).toBe(shown)
})

it('shortens the size of large changes', () => {
  // 99,990 gives 99.99 thousand, which `toFixed(1)` rounds to "100.0" before the ".0" is cut. From
  // 100,000 on, whole thousands are used.
  const sizes = [999, 1000, 37_600, 99_990, 123_456, 1_234_567].map(formatPullRequestDiffCount)
  expect(sizes).toEqual(['999', '1k', '37.6k', '100k', '123k', '1235k'])
})
