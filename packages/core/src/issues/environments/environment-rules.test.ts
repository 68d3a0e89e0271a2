import { expect, it } from 'vitest'
import type { IssueEnvironment } from '../../api/endpoints/environments.ts'
import { displayHost, isLoopbackUrl } from './environment-address.ts'
import { isPinnedCrash } from './environment-rules.ts'
import { classifyLogLines } from './log-levels.ts'

const endedAt = Date.parse('2026-03-01T12:00:00Z')
const day = 86_400_000
const crash = (fields: Partial<IssueEnvironment> = {}) =>
  ({
    id: 'e',
    source: 'config',
    state: 'exited',
    ended_at: new Date(endedAt).toISOString(),
    exit_code: 1,
    excerpt: null,
    runtime_id: 'r',
    repo: 'acme/site',
    name: 'web',
    ...fields,
  }) as IssueEnvironment

it.each([
  { what: 'a crash', pinned: true },
  { what: 'one from exactly a day ago', after: day, pinned: true },
  { what: 'one from more than a day ago', after: day + 1, pinned: false },
  { what: 'a clean exit', fields: { exit_code: 0, excerpt: 'Bye' }, pinned: false },
  { what: 'an exit of which nothing is known', fields: { exit_code: null }, pinned: false },
  { what: 'an exit with last words', fields: { exit_code: null, excerpt: 'Out of memory' }, pinned: true },
  { what: 'a found server', fields: { source: 'detected' }, pinned: false },
])('pins $what: $pinned', ({ fields, after = 0, pinned }) => {
  const environment = crash(fields)
  expect(isPinnedCrash(environment, [environment], endedAt + after)).toBe(pinned)
})

it('unpins a crash once its declaration was started again', () => {
  const next = crash({ id: 'next', started_at: new Date(endedAt).toISOString() })
  expect(isPinnedCrash(crash(), [crash(), next], endedAt)).toBe(false)
  expect(isPinnedCrash(crash(), [crash(), { ...next, runtime_id: 'other' }], endedAt)).toBe(true)
})

it('finds errors and warnings in a log', () => {
  const lines = [
    ['[ERROR] no port', 'error'],
    ['    at listen (net.js:1)', 'error'],
    ['    at main', 'error'],
    ['', undefined],
    ['    at nowhere', undefined],
    ['Error: gone', 'error'],
    ['  WARN slow', 'warn'],
    ['  and more', undefined],
    ['errors: 0', undefined],
    ['MAX_ERROR_COUNT=3', undefined],
    ['  error in a sentence', undefined],
    ['make: *** [build] Error 2', 'error'],
    ['panic: nil map', 'error'],
    ['WARNING: old node', 'warn'],
  ] as const
  expect(classifyLogLines(lines.map(([line]) => line))).toEqual(lines.map(([, level]) => level))
})

it('reads a line of 200,000 asterisks quickly', () => {
  const start = performance.now()
  expect(classifyLogLines(['*'.repeat(200_000)])).toEqual([undefined])
  expect(performance.now() - start).toBeLessThan(200)
})

it('knows addresses of the own machine', () => {
  const own = ['http://localhost:5173/', 'http://app.localhost', 'http://127.0.0.1:80', 'http://[::1]:3000']
  expect(own.map(isLoopbackUrl)).toEqual([true, true, true, true])
  expect(['http://localhost.example', 'http://192.168.1.4', 'nowhere'].map(isLoopbackUrl)).toEqual([
    false,
    false,
    false,
  ])
  expect([...own, 'nowhere'].map(displayHost)).toEqual([
    'localhost:5173',
    'app.localhost',
    '127.0.0.1',
    '[::1]:3000',
    'nowhere',
  ])
})
