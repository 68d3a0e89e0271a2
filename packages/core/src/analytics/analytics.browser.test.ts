/*
 * Covers the path of an event from the first call to the service, and the helpers that filter
 * exceptions, redact text and read the signup source. A fake client writes its calls into one
 * list, so that the tests can compare their content and order. The analytics module keeps its
 * state between calls, which is why it is stopped after each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import {
  captureEvent,
  captureException,
  dropAnalytics,
  identify,
  initAnalytics,
  resetAnalytics,
  stopAnalytics,
} from './analytics.ts'
import type { AnalyticsClient } from './analytics-client.ts'
import { filterException, hashText } from './exception-filter.ts'
import { redact } from './redact.ts'
import { captureSignupSource, readSignupSource } from './signup-source.ts'

/** Calls that reached the service, in order. */
let sent: unknown[][]
/**
 * Calls to register leave no entry, so the expected lists below don't mention them.
 */
const start = (): AnalyticsClient => ({
  capture: (name, properties) => sent.push([name, properties]),
  captureException: (error, properties) => sent.push([error, properties]),
  identify: (id, person) => sent.push(['identify', id, person]),
  register: () => {},
  reset: () => sent.push(['reset']),
  stopExceptionAutocapture: () => sent.push(['stopped']),
})
/**
 * The loader returns a promise of the start function, which lets the fake one take the place of
 * the real client.
 */
const init = (environment = '') => initAnalytics({ key: 'key', environment }, async () => start)

beforeEach(() => {
  sent = []
  sessionStorage.clear()
})
afterEach(stopAnalytics)

it('sends what happened before the server was known, the user first', async () => {
  captureEvent('first', { size: 1 })
  captureException('crash', { user_id: 'given' })
  identify('ann', { name: 'Ann' })
  // The environment is matched without regard to spaces and capitals: ' Prod ' is reported as
  // 'production'.
  expect(await init(' Prod ')).toBe(true)
  const standard = { user_id: 'ann', event_schema_version: 2, environment: 'production', is_demo: false }
  // The user was identified last but is sent first, and the event captured before that carries the
  // user's id too. An id given with the event itself wins over it.
  expect(sent).toEqual([
    ['identify', 'ann', { name: 'Ann' }],
    ['first', { ...standard, size: 1 }],
    ['crash', { ...standard, user_id: 'given' }],
  ])
})

it('forgets a user who signs out, also before the start', async () => {
  identify('ann', {})
  captureEvent('of Ann')
  resetAnalytics()
  captureEvent('of nobody')
  await init()
  // The event captured before the sign-out is gone from the queue, and the later one has no
  // user_id.
  expect(sent).toEqual([['of nobody', { event_schema_version: 2, environment: 'dev', is_demo: false }]])
})

it('keeps nothing for a server without analytics, and begins anew with the next server', async () => {
  captureEvent('waiting')
  dropAnalytics()
  captureEvent('dropped')
  await init()
  captureEvent('sent')
  stopAnalytics()
  captureEvent('for the next server')
  // Dropping empties the queue and also refuses what comes after it, until the next start.
  // Stopping resets the client before its error listeners are removed, and later events wait in
  // the queue again.
  expect(sent.map(([name]) => name)).toEqual(['sent', 'reset', 'stopped'])
  await init()
  expect(sent.at(-1)?.[0]).toBe('for the next server')
})

it('queues no more than a page can bear', async () => {
  for (let count = 0; count < 1000; count += 1) captureEvent('event')
  await init()
  // The events are all alike, so this fixes the size of the queue but not which events it keeps.
  expect(sent).toHaveLength(200)
})

const exception = (value: string, more = {}) => ({
  event: '$exception',
  properties: {
    $exception_list: [{ type: 'Error', value, stacktrace: { frames: [{ filename: 'app.js', lineno: 1 }] } }],
    ...more,
  },
})
/**
 * Counts how many of the equal exceptions pass the filter, which returns a falsy value for those
 * it holds back.
 */
const repeat = (times: number, value: string) =>
  Array.from({ length: times }, () => filterException(exception(value))).filter(Boolean).length

it('sends an exception three times from one window, and noise never', () => {
  sessionStorage.setItem('qv_exc_fp', '[]')
  expect(repeat(5, 'broken')).toBe(3)
  expect(repeat(2, 'RESIZEOBSERVER LOOP completed with undelivered notifications')).toBe(0)
  for (let count = 0; count < 60; count += 1) repeat(1, `kind ${hashText(String(count))}`)
  // By now 'broken' and 60 other kinds have been seen. A kind that comes after so many is no
  // longer counted, so all five pass instead of three.
  expect(repeat(5, 'the 51st kind')).toBe(5)
  expect(hashText('abc')).toBe('375fut')
  expect(filterException({ event: '$pageview', properties: {} })).toEqual({ event: '$pageview', properties: {} })
})

// The last row must come through unchanged: the quoted property name is needed to find the fault,
// while the quoted text after a JSON error is replaced.
it.each([
  ['Mail to ann.lee@example.test failed', 'Mail to [email] failed'],
  ['GET https://example.test/acme?token=1 failed', 'GET [address] failed'],
  ['Unexpected token in JSON: "our secret plan"', 'Unexpected token in JSON: "[text]"'],
  ['ENOENT /Users/ann/notes.txt', 'ENOENT /Users/[user]/notes.txt'],
  ['refused qvp_0123456789abcdefghij', 'refused [secret]'],
  ["Cannot read properties of undefined (reading 'title')", "Cannot read properties of undefined (reading 'title')"],
])('takes personal data out of an exception: %s', (value, clean) => {
  // The message stands in two places of the event, and both must be redacted.
  const passed = filterException(exception(value, { $exception_message: value }))
  expect(passed?.properties).toMatchObject({
    $exception_message: clean,
    $exception_list: [{ type: 'Error', value: clean }],
  })
})

it('takes personal data out of a very long exception quickly', () => {
  const started = performance.now()
  // Three stretches of 100,000 characters each: a hyphenated word, an unbroken word and a
  // quotation that never closes. A pattern that backtracks over them would take far longer than
  // the second allowed.
  redact(`${'a-'.repeat(50_000)} ${'x'.repeat(100_000)} "${'a '.repeat(50_000)}`)
  expect(performance.now() - started).toBeLessThan(1000)
})

it('notes where a visitor came from, once, and never the whole referrer', () => {
  const page = 'https://app.example.test/?utm_source=letter&utm_term=&code=secret'
  // The empty utm_term and the code are left out, and only the origin remains of the referrer.
  expect(readSignupSource(page, 'https://blog.example.test/post?code=1')).toEqual({
    utm_source: 'letter',
    referrer_origin: 'https://blog.example.test',
  })
  // A referrer on the page's own origin doesn't tell where the visitor came from.
  expect(readSignupSource(page, 'https://app.example.test/callback?code=1')).toEqual({ utm_source: 'letter' })

  // A source that is already held must not be overwritten. The cookie would outlast the test, so
  // the last line lets it expire.
  document.cookie = 'quorvel_signup_source=held; path=/'
  captureSignupSource()
  expect(document.cookie).toContain('quorvel_signup_source=held')
  document.cookie = 'quorvel_signup_source=; path=/; max-age=0'
})
