import type { PluginInvocation } from '@quorvel/core/api/endpoints/plugins.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import { expect, it } from 'vitest'
import { summarizeInvocations } from './settings/hook-invocations.ts'
import { scheduleFrequency, scopeDescription } from './settings/plugin-texts.ts'
import { buildSurfaceFrameDocument } from './surface/surface-frame-document.ts'
import { isAllowedPath, isBridgeRequest } from './surface/surface-protocol.ts'

it.each([
  ['/context', true],
  ['/issues/1/comments?limit=5', true],
  ['/hooks/x', false],
  ['/context/../hooks/x', false],
  ['/context/%2e%2e/hooks/x', false],
  ['/context/..%2fhooks/x', false],
  ['/context\\..\\hooks\\x', false],
  ['//elsewhere.example/context', false],
  ['@elsewhere.example/context', false],
  ['/%zz', false],
  ['', false],
])('a plugin may ask for %s: %s', (path, isAllowed) => expect(isAllowedPath(path)).toBe(isAllowed))

it.each([
  [null, false],
  [{ id: '1', kind: 'ui.resize', height: 20 }, true],
  [{ id: '1', kind: 'ui.resize', height: NaN }, false],
  [{ id: 1, kind: 'ui.resize', height: 20 }, false],
  [{ id: '1', kind: 'action', method: 'GET', path: '/x' }, true],
  [{ id: '1', kind: 'action', method: 'CONNECT', path: '/x' }, false],
  [{ id: '1', kind: 'other', method: 'GET', path: '/x' }, false],
])('takes %j for a request: %s', (value, isRequest) => expect(isBridgeRequest(value)).toBe(isRequest))

it('writes no part of an address or a token into the markup, and refuses what is no web page', () => {
  const page = buildSurfaceFrameDocument({ url: 'https://p.example/a?"><script>', bridgeToken: '</script>' })
  expect(page).toContain('frame-src https://p.example;')
  expect(page.match(/<\/script>/g)).toHaveLength(1)
  for (const launch of [
    { url: 'javascript:alert(1)', bridgeToken: 't' },
    { url: 'https://p.example', bridgeToken: '' },
  ])
    expect(() => buildSurfaceFrameDocument(launch)).toThrow('invalid plugin surface launch')
})

/** A fake translation function that returns the key of the text and its values. */
const t = ((select: (texts: unknown) => unknown, values = {}) => {
  const path: string[] = []
  const recorder: unknown = new Proxy({}, { get: (_, name) => (path.push(String(name)), recorder) })
  select(recorder)
  return [path.at(-1), ...Object.values(values)].join(' ')
}) as unknown as Lookup

it.each([
  ['*/15 * * * *', 'frequency_minutes 15'],
  ['5 * * * *', 'frequency_hourly 5'],
  ['30 9 * * *', 'frequency_daily 09 30'],
  ['0 9 * * 1', 'frequency_custom'],
  ['*/5 9 * * *', 'frequency_custom'],
  ['* * * *', 'frequency_custom'],
])('reads the schedule %s as %s', (cron, text) => expect(scheduleFrequency(cron, t)).toBe(text))

it.each([
  ['net:tools.example', 'net tools.example'],
  ['issues:read', 'issues_read'],
  ['issues:delete', 'unknown'],
  ['constructor', 'unknown'],
])('explains the permission %s as %s', (scope, text) => expect(scopeDescription(scope, t)).toBe(text))

it.each([
  { newestFirst: 'ok failed failed', failures: 2, inARow: 0 },
  { newestFirst: 'failed refused failed ok failed', failures: 3, inARow: 2 },
  { newestFirst: 'refused', failures: 0, inARow: 0 },
])('counts $inARow failures in a row in "$newestFirst"', ({ newestFirst, failures, inARow }) => {
  const calls = newestFirst.split(' ').map((status) => ({ status }) as PluginInvocation)
  const summary = summarizeInvocations(calls)
  expect([summary.failures.length, summary.consecutiveFailures]).toEqual([failures, inARow])
})
