import { expect, it } from 'vitest'
import {
  conditionOperator,
  filterFieldSpec,
  filterOperatorsFor,
  withConditionOperator,
  withConditionText,
} from './condition-operator.ts'
import { createFilterCondition } from './filter-tree.ts'
import { NO_PROPERTY_VALUE as NO_VALUE } from './property-filter.ts'

const note = createFilterCondition('property:note', ['red'])
const text = filterFieldSpec(note, 'text')

it('shows every condition under the operator that it was given', () => {
  for (const op of filterOperatorsFor(text))
    expect(conditionOperator(withConditionOperator(note, text, op), text)).toBe(op)
})

it('keeps as much of the values as the next operator can use', () => {
  const orNothing = { ...note, values: ['red', NO_VALUE] }
  const contains = withConditionOperator(orNothing, text, 'contains')
  expect(contains.values).toEqual([{ op: 'contains', value: 'red' }, NO_VALUE])
  expect(withConditionOperator(orNothing, text, 'is_not')).toMatchObject({ negated: true, values: ['red', NO_VALUE] })
  const isEmpty = withConditionOperator(contains, text, 'is_empty')
  expect(isEmpty.values).toEqual([NO_VALUE])
  // Selecting another operator removes the "has no value" condition.
  expect(withConditionOperator(isEmpty, text, 'contains').values).toEqual([])
})

it('takes a typed value trimmed, and none that stands for no value', () => {
  expect(withConditionText(note, 'not_contains', ' blue ')).toMatchObject({
    negated: true,
    values: [{ op: 'contains', value: 'blue' }],
  })
  expect(withConditionText(note, 'is', NO_VALUE).values).toEqual([])
})

it('keeps picked values between "is" and "is not"', () => {
  const assignee = createFilterCondition('assignee', ['member:me', 'none'])
  const spec = filterFieldSpec(assignee)
  expect(withConditionOperator(assignee, spec, 'is_not')).toMatchObject({ negated: true, values: assignee.values })
  const nobody = withConditionOperator(assignee, spec, 'is_empty')
  expect(withConditionOperator(nobody, spec, 'is').values).toEqual([])
})
