import { ApiError } from '@quorvel/core/api/api-error.ts'
import { createI18n } from '@quorvel/core/i18n/create-i18n.ts'
import type { Lookup } from '@quorvel/core/lib/use-t.ts'
import english from '@quorvel/core/locales/en.ts'
import { describeSchedule } from '@quorvel/core/schedules/describe-schedule.ts'
import type { IssueWakeup, WakeupCondition } from '@quorvel/core/types/wakeup.ts'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createWakeupText } from './wakeup-text.ts'

const i18n = createI18n('en', { en: english })
const lookup = (namespace: string) => i18n.getFixedT(null, namespace) as unknown as Lookup
const text = createWakeupText({
  t: lookup('issues'),
  locale: 'en-GB',
  timeZone: 'UTC',
  names: {
    status: (key) => key,
    label: () => undefined,
    property: () => ({ name: 'Size', config: { options: [{ id: 'l', name: 'Large' }] } }),
    actor: (_type, id) => id,
  },
  describeSchedule: (config) => describeSchedule(lookup('autopilots'), config),
})
const rule = (fields: Partial<IssueWakeup>): IssueWakeup => ({
  id: 'w',
  issue_id: 'i',
  agent_name: 'Atlas',
  kind: 'event',
  mode: 'once',
  enabled: true,
  event_types: [],
  ...fields,
})

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-12-26T12:00:00Z') }))
afterEach(() => void vi.useRealTimers())

describe('what sets a rule off', () => {
  it.each<[Partial<IssueWakeup>, string]>([
    [{ kind: 'every', interval_seconds: 60 }, 'Every minute'],
    [{ kind: 'every', interval_seconds: 3600 }, 'Every hour'],
    [{ kind: 'every', interval_seconds: 7200 }, 'Every 2 hours'],
    [{ kind: 'every', interval_seconds: 5400 }, 'Every 90 minutes'],
    [{ kind: 'every', interval_seconds: 90 }, 'Every 90 seconds'],
    [{ kind: 'cron', cron_expression: '0 9 1 6 *', timezone: 'Europe/Oslo' }, '0 9 1 6 * · Europe/Oslo'],
    [{ kind: 'at', next_fire_at: '2026-12-26T14:00:00Z' }, 'Set time: today, 14:00'],
    [
      { event_types: ['comment.created', 'reaction.added'], filter_task_id: '0123456789abcdef' },
      'New comment · run 01234567 +1',
    ],
    [{ event_types: ['comment.created'], filter_actor_type: 'member' }, 'New comment (a chosen member)'],
    [{ event_types: ['task.failed'], filter_agent_name: 'Pico' }, 'Run failed (Pico)'],
    [{ event_types: ['issue.updated'] }, 'Issue changed'],
    [{ event_types: ['moon.full'] }, 'Other event: moon.full'],
  ])('%o', (fields, words) => expect(text.trigger(rule(fields))).toBe(words))

  it.each<[WakeupCondition, string, string]>([
    [
      { type: 'pull_request', event: 'approved' as 'merged' }, // from a newer server
      'Pull request checks finished',
      'Waiting for checks',
    ],
    [{ type: 'children_done', stage: 2 }, 'Sub-issues of stage 2 done', 'Waiting for stage 2'],
    [
      { type: 'issue_field', field: 'property', property_id: 'p', value: false },
      'Size becomes off',
      'Waiting for Size: off',
    ],
    [
      { type: 'issue_field', field: 'property', property_id: 'p', value: 'l' },
      'Size becomes Large',
      'Waiting for Size: Large',
    ],
    [
      { type: 'issue_field', field: 'label', label_id: 'x' },
      'Label “unknown label” added',
      'Waiting for label “unknown label”',
    ],
    [{ type: 'pull_request', event: 'checks_finished' }, 'Pull request checks finished', 'Waiting for checks'],
    [{ type: 'other_issue', issue_id: 'o', state: 'done' }, 'Another issue is done', 'Waiting for Another issue'],
    // From a newer server. The text must not name a different condition.
    [{ type: 'tide' } as unknown as WakeupCondition, 'Other event: tide', 'Waiting for an event'],
    [
      { type: 'issue_field', field: 'mood' } as unknown as WakeupCondition,
      'Other event: issue_field',
      'Waiting for an event',
    ],
  ])('the condition %o', (condition, sets, waits) => {
    expect(text.trigger(rule({ condition }))).toBe(sets)
    expect(text.waiting(rule({ condition }))).toBe(waits)
  })
})

it.each([
  ['2026-12-29T12:00:00Z', '3 days left'],
  ['2026-12-29T11:59:00Z', '2 d 23 h left'],
  ['2026-12-26T12:59:01Z', '60 min left'],
  ['2026-12-26T12:00:20Z', '1 min left'],
  ['2026-12-26T12:00:00Z', undefined],
  ['soon', undefined],
])('tells the time left until %s', (until, words) => expect(text.remaining(until)).toBe(words))

it('sums a rule up in one line', () => {
  const waits = rule({ expires_at: '2026-12-28T12:00:00Z' })
  expect(text.summary(waits)).toBe('Wakes Atlas · Once · 2 d 0 h left')
  expect(text.summary(waits, true)).toBe('Wakes Atlas · Once')
  const hourly = { kind: 'every', mode: 'continuous', next_fire_at: '2026-12-26T13:00:00Z' } as const
  expect(text.summary(rule({ ...hourly, expires_at: '2027-01-05T23:59:59Z' }), false, true)).toBe(
    'Next: today, 13:00 · Until 5 Jan',
  )
  expect(text.summary(rule({ enabled: false, paused_reason: 'rate' }))).toBe('Wakes Atlas · Once · Paused')
})

it('names the reason of a pause, and tells failures that a person can act on', () => {
  expect(text.paused({ paused_reason: 'max_fires', fire_count: 7 })).toBe('Paused after 7 times')
  expect(text.pausedReason({ paused_reason: 'max_fires' })).toBe('limit of 0 times reached')
  expect(text.paused({ paused_reason: 'moon' as 'rate' })).toBeUndefined()
  const failure = (status: number) => new ApiError('refused', status, '', undefined)
  expect(text.error(failure(409), 'No')).toMatch('changed')
  expect(text.error(failure(403), 'No')).toMatch('Only')
  expect(text.error(failure(500), 'No')).toBe('No')
  expect(text.runState('flying')).toBe('flying')
})
