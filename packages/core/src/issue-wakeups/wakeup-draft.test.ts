/*
 * Checks how a draft of a wakeup rule becomes the input for the server, or the code of the first
 * problem found. All cases start from the same draft and the same fixed time, and override only
 * the fields they are about. The last test covers whether a rule's agent would be woken by
 * comments anyway.
 */
import { expect, it } from 'vitest'
import { buildWakeupInput, emptyWakeupDraft, type WakeupDraft, wakesAssigneeOnComments } from './wakeup-draft.ts'

/**
 * Months count from 0, so this is noon on 31 December 2026. Tomorrow and the end of a schedule
 * thus fall into the next year.
 */
const now = new Date(2026, 11, 31, 12)
/**
 * The spaces around the instruction show that it is trimmed before it is sent.
 */
const draft = (fields: Partial<WakeupDraft>): WakeupDraft => ({
  ...emptyWakeupDraft('fern', 'Europe/Oslo', now),
  instruction: ' Look ',
  ...fields,
})
/**
 * Reads the parts in the local time zone, as `now` does, so the expected times hold on machines in
 * any zone.
 */
const local = (...parts: [number, number, number, number, number, number]) => new Date(...parts).toISOString()

// The default periods are a week: a schedule ends on 7 January at 23:59:59, and 604,800 seconds
// are 7 × 86,400.
it.each<[string, Partial<WakeupDraft>, object]>([
  ['an hour', { condition: 'at' }, { kind: 'at', mode: 'once', at: local(2026, 11, 31, 13, 0, 0) }],
  ['tomorrow', { condition: 'at', atPreset: 'tomorrow' }, { at: local(2027, 0, 1, 9, 0, 0) }],
  [
    'a schedule',
    { condition: 'recurring' },
    {
      kind: 'cron',
      mode: 'continuous',
      cron_expression: '0 9 * * *',
      timezone: 'Europe/Oslo',
      expires_at: local(2027, 0, 7, 23, 59, 59),
    },
  ],
  [
    'a reply',
    { condition: 'reply', replyActor: { type: 'member', id: 'mira' }, mode: 'continuous' },
    { event_types: ['comment.created'], filter_actor_type: 'member', filter_actor_id: 'mira', max_fires: 20 },
  ],
  [
    'a run',
    { condition: 'run_end' },
    {
      event_types: ['task.completed', 'task.failed', 'task.cancelled'],
      expires_in_seconds: 604_800,
      on_timeout: 'wake',
    },
  ],
  ['sub-issues', { condition: 'children', stage: 2 }, { condition: { type: 'children_done', stage: 2 } }],
  [
    'a number',
    { condition: 'field', field: 'property', fieldTarget: 'p', fieldValue: ' 7 ' },
    { condition: { type: 'issue_field', field: 'property', property_id: 'p', value: 7 } },
  ],
])('asks the server to wait for %s', (_name, fields, sent) => {
  // Extra fields are allowed here, so each case lists just what matters to it. The type `number`
  // is what lets ` 7 ` arrive as the number 7.
  expect(buildWakeupInput(draft(fields), now, 'number')).toMatchObject({
    agent_id: 'fern',
    instruction: 'Look',
    ...sent,
  })
})

it('sends only the fields that belong to a rule', () => {
  // `toEqual` also fails on additional fields, which the looser match above would let through.
  expect(buildWakeupInput(draft({ condition: 'children' }), now)).toEqual({
    agent_id: 'fern',
    instruction: 'Look',
    kind: 'event',
    mode: 'once',
    expires_in_seconds: 604_800,
    on_timeout: 'wake',
    condition: { type: 'children_done' },
  })
})

// The first two rows fix the order of the checks: a missing condition is reported before a missing
// agent, and that before an empty instruction. A time equal to `now` is not in the future, so
// 12:00 is refused.
it.each<[string, Partial<WakeupDraft>]>([
  ['missing_condition', { agentId: '' }],
  ['missing_agent', { condition: 'at', agentId: '', instruction: '' }],
  ['instruction_invalid', { condition: 'at', instruction: '  ' }],
  ['instruction_invalid', { condition: 'at', instruction: '語'.repeat(4001) }],
  ['future_time', { condition: 'at', atPreset: 'custom' }],
  ['future_time', { condition: 'at', atPreset: 'custom', atCustom: '2026-12-31T12:00' }],
  ['until_future', { condition: 'recurring', until: '' }],
  ['until_future', { condition: 'recurring', until: '2026-12-30' }],
  ['missing_value', { condition: 'field', field: 'property', fieldTarget: 'p', fieldValue: ' ' }],
  ['missing_value', { condition: 'field', field: 'assignee', fieldTarget: 'p' }],
  ['missing_issue', { condition: 'other_issue' }],
  ['missing_events', { condition: 'custom' }],
])('refuses with %s: %o', (code, fields) => expect(buildWakeupInput(draft(fields), now)).toBe(code))

// The character takes three bytes in UTF-8, so 4,000 of them make 12,000 bytes and one more
// exceeds the limit.
it('accepts an instruction of exactly the limit, counted in bytes', () =>
  expect(buildWakeupInput(draft({ condition: 'at', instruction: '語'.repeat(4000) }), now)).toBeTypeOf('object'))

// Comments wake the assignee anyway only if the rule is for that same agent and isn't limited to
// replies from a particular actor.
it.each([
  { fields: { condition: 'reply' }, assignee: 'fern', wakes: true },
  { fields: { condition: 'reply', replyActor: { type: 'agent', id: 'pico' } }, assignee: 'fern', wakes: false },
  { fields: { condition: 'custom', events: ['comment.created'] }, assignee: 'fern', wakes: true },
  { fields: { condition: 'reply' }, assignee: 'pico', wakes: false },
] as const)('knows whether comments wake the assignee anyway: %o', ({ fields, assignee, wakes }) =>
  expect(wakesAssigneeOnComments(draft(fields as Partial<WakeupDraft>), assignee)).toBe(wakes),
)
