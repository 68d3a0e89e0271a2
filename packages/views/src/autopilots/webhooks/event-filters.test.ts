/*
 * Checks the path of a filter from text to the value sent and back: splitting lists, writing and
 * parsing single values, validating and building conditions, and resolving whole rules. The cases
 * concentrate on quotes, commas and limits, where a saved filter could be altered by merely
 * opening and saving it.
 */
import { expect, it } from 'vitest'
import { conditionValueToText, parseConditionValue, splitConditionValues } from './condition-text.ts'
import {
  buildCondition,
  conditionErrors,
  draftsFromEventFilters,
  newConditionDraft,
  newRuleDraft,
  resolveEventFilterDrafts,
  serializeEventFilters,
} from './event-filter-drafts.ts'

it.each([
  ['a, "b, c", d', ['a', '"b, c"', 'd']],
  [' ,, a ,', ['a']],
  ['a "b, c" d', ['a "b', 'c" d']],
  ['"a, b', ['"a', 'b']],
  [String.raw`"a\", b" x, c`, [String.raw`"a\", b" x`, 'c']],
])('splits %s', (text, items) => expect(splitConditionValues(text)).toEqual(items))

it.each([
  42,
  -0.5,
  0.30000000000000004,
  1e21,
  true,
  null,
  '42',
  'true',
  'null',
  '',
  ' padded ',
  'a, b',
  '"quoted"',
  '"open',
  'plain words',
  '12345678901234567890',
  { a: 1 },
])('writes %j so that it reads back the same', (value) => {
  expect(parseConditionValue(conditionValueToText(value))).toEqual(value)
  // The neighbours "x" and "y" reveal a value whose own comma or open quote would split the list
  // wrongly or swallow the next item.
  const listed = splitConditionValues(['x', conditionValueToText(value, true), 'y'].join(', '))
  expect(listed.map(parseConditionValue)).toEqual(['x', value, 'y'])
})

/**
 * Valid by default, with the operator "eq", so a case fails only because of the fields it sets.
 */
const condition = (fields: Partial<ReturnType<typeof newConditionDraft>>) => ({
  ...newConditionDraft(),
  path: 'a.b',
  value: '1',
  ...fields,
})
/**
 * Gives a list with the stated number of items: `list(3)` is "0,1,2".
 */
const list = (length: number) => Array.from({ length }, (_, index) => index).join()

it.each([
  [{ path: ' ' }, { path: 'path_required' }],
  [{ path: '.a' }, { path: 'path_invalid' }],
  [{ path: 'a..b' }, { path: 'path_invalid' }],
  [{ path: '😀'.repeat(256) }, {}],
  [{ path: '😀'.repeat(257) }, { path: 'path_invalid' }],
  [{ op: 'in', value: ' , ' }, { value: 'value_required' }],
  [{ op: 'in', value: list(100) }, {}],
  [{ op: 'in', value: list(101) }, { value: 'values_too_many' }],
  [{ op: 'exists', value: '' }, {}],
])('checks a condition with %j', (fields, errors) => {
  expect(conditionErrors(condition(fields))).toEqual(errors)
  // Ensures that a condition is built exactly when it has no errors.
  expect(buildCondition(condition(fields)) === undefined).toBe(Object.keys(errors).length > 0)
})

it.each([
  [
    { op: 'eq', value: ' 42 ' },
    { op: 'eq', value: 42 },
  ],
  [
    { op: 'contains', value: '42' },
    { op: 'contains', value: '42' },
  ],
  [{ op: 'exists', value: 'left over', ignoreCase: true }, { op: 'exists' }],
  [
    { op: 'in', value: '1, "1", x', ignoreCase: true },
    { op: 'in', values: [1, '1', 'x'], ignore_case: true },
  ],
])('builds %j', (fields, built) => expect(buildCondition(condition(fields))).toEqual({ path: 'a.b', ...built }))

it('sends a saved list back as it came, and no rule without an event', () => {
  // "matches" isn't in `CONDITION_OPS`, and the quotes are part of the value "x". Both have to
  // survive the round trip.
  const saved = [
    { event: 'push', actions: ['opened', 'closed'] },
    { event: 'review', conditions: [{ path: 'size', op: 'matches', value: '"x"', ignore_case: true }] },
  ]
  const { filters, valid } = resolveEventFilterDrafts(draftsFromEventFilters(saved))
  expect(valid).toBe(true)
  expect(filters).toEqual(saved)
  expect(serializeEventFilters(filters)).toBe(serializeEventFilters(saved))

  const rule = { ...newRuleDraft(), actions: ' , ', conditions: [condition({})] }
  const { errors, filters: incomplete } = resolveEventFilterDrafts([rule])
  expect([...errors.events]).toEqual([[rule.key, 'event_required']])
  // `toEqual` would accept a property that is undefined, so its absence is checked directly.
  expect(incomplete[0]).not.toHaveProperty('actions')
})
