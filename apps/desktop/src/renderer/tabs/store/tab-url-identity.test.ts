/*
 * Checks how tab URLs are reduced to keys that tell whether two of them mean the same page, visit
 * or issue, and which paths a tab may show. Alias maps and tab lists are passed in as plain
 * values, so no store is needed.
 */
import { splitTabUrl } from '@quorvel/core/paths/tab-url.ts'
import { afterEach, expect, it, vi } from 'vitest'
import { limitIssueAliases } from './issue-aliases.ts'
import {
  browsingHistoryKeyForUrl,
  canonicalResourceKey,
  inboxSelectionKeyForUrl,
  issueRouteSegment,
  resourceKeyForUrl,
  sanitizeTabPath,
} from './tab-url-identity.ts'

const uuid = '0b8f9c1e-1111-4222-8333-abcdefabcdef'

// Otherwise the `console.warn` spy would keep its calls, and a later path case could count earlier
// warnings.
afterEach(() => vi.restoreAllMocks())

// `a+b` is decoded to `a b` and encoded again as `a%20b`. An empty `view` counts as absent, so
// `scope` decides.
it.each([
  ['/w/issues?view=a+b&scope=mine', '/w/issues?view=a%20b'],
  ['/w/issues?scope=mine#top', '/w/issues?scope=mine'],
  ['/w/issues?view=&scope=x', '/w/issues?scope=x'],
  ['/w/issues?sort=title', '/w/issues'],
  ['/w/inbox#a?view=b', '/w/inbox'],
])('a tab on %s is recognised by %s', (url, key) => expect(resourceKeyForUrl(url)).toBe(key))

it('a question mark in a fragment begins no query', () => {
  expect(splitTabUrl('/w/inbox#a?b')).toEqual({ pathname: '/w/inbox', suffix: '#a?b' })
})

it('each selected row of the inbox is a visit of its own', () => {
  expect(browsingHistoryKeyForUrl('/w/inbox?issue=QRV-1&tab=all#f')).toBe('/w/inbox?issue=QRV-1')
  expect(inboxSelectionKeyForUrl('/w/inbox/x?issue=1')).toBeUndefined()
  expect(inboxSelectionKeyForUrl('/w/inbox')).toBeUndefined()
})

it('an issue is the same by UUID and by identifier, once both are known', () => {
  expect(issueRouteSegment('/w/issues/QRV-1/deliverables/x')).toBe('QRV-1')
  expect(issueRouteSegment('/w/issues')).toBeUndefined()
  expect(canonicalResourceKey(`/w/issues/${uuid}`, { [uuid]: 'QRV-7' })).toBe('/w/issues/QRV-7')
  // Aliases are looked up by exact text, so the upper-case UUID finds none and the key stays
  // unchanged.
  const upperCase = `/w/issues/${uuid.toUpperCase()}`
  expect(canonicalResourceKey(upperCase, { [uuid]: 'QRV-7' })).toBe(upperCase)
})

it('forgets the oldest alias that no tab shows', () => {
  // One entry over the 200 that are kept: `u0` is the oldest, but a tab shows its `QRV-0`, so `u1`
  // goes.
  const entries = Array.from({ length: 201 }, (_, index): [string, string] => [`u${index}`, `QRV-${index}`])
  const kept = Object.keys(limitIssueAliases(entries, [{ url: '/w/issues/QRV-0' }]))
  expect(kept).toHaveLength(200)
  expect(kept.slice(0, 2)).toEqual(['u0', 'u2'])
})

// `/` has no first segment and returns before the warning; `/workspaces/new` is an overlay path,
// so it is dropped silently.
it.each([
  { path: '/w?x=1', accepted: '/w/issues?x=1', warnings: 0 },
  { path: '/w/inbox', accepted: '/w/inbox', warnings: 0 },
  { path: '/', accepted: undefined, warnings: 0 },
  { path: '/workspaces/new', accepted: undefined, warnings: 0 },
  { path: '/issues/abc', accepted: undefined, warnings: 1 },
])('a tab asked for $path shows $accepted', ({ path, accepted, warnings }) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect(sanitizeTabPath(path)).toBe(accepted)
  expect(warn).toHaveBeenCalledTimes(warnings)
})
