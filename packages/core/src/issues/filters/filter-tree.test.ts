/*
 * Covers the rule tree from storage to display: reading stored data, pruning, editing, comparing,
 * converting to simple filters and choosing status columns. Most cases build small trees from the
 * same two conditions and compare whole results. Ids are generated, so a test that compares nodes
 * reuses the node objects or leaves the ids out.
 */
import { describe, expect, it } from 'vitest'
import { foldPropertyFiltersIntoTree, simpleFromAdvancedFilter } from './convert-filters.ts'
import { EMPTY_SIMPLE_FILTER_FIELDS } from './dimensions.ts'
import {
  advancedFilterSignature,
  advancedFilterToTableQuery,
  createFilterCondition as condition,
  createFilterGroup as group,
  editAdvancedFilter,
  pruneAdvancedFilter,
} from './filter-tree.ts'
import { statusColumnFilter } from './status-columns.ts'
import { sanitizeAdvancedFilter } from './stored-filter-tree.ts'

const todo = condition('status', ['todo'])
const bug = condition('label', ['bug'])

it('takes a tree that constrains nothing for none', () => {
  // Neither condition has values, so the inner group becomes empty and is pruned too, and then the
  // root. Each function must treat the result like no filter.
  const empty = group('any', [condition('status'), group('all', [condition('label')])])
  expect(pruneAdvancedFilter(empty)).toBeNull()
  expect(advancedFilterToTableQuery(empty)).toBeUndefined()
  expect(advancedFilterSignature(empty)).toBe('')
  expect(simpleFromAdvancedFilter(empty)).toEqual(EMPTY_SIMPLE_FILTER_FIELDS)
})

describe('the simple filters', () => {
  // The first tree may use "any" because it has a single child. In the second, label comes before
  // status but the negated list has display order, and the creator condition without values leaves
  // no trace.
  it.each([
    {
      what: 'somebody or nobody',
      tree: group('any', [condition('assignee', ['member:me', 'none'])]),
      fields: { assigneeFilters: [{ type: 'member', id: 'me' }], includeNoAssignee: true },
    },
    {
      what: 'what an issue must not be, in the usual order',
      tree: group('all', [
        condition('label', ['bug'], true),
        condition('status', ['todo'], true),
        condition('creator'),
      ]),
      fields: { labelFilters: ['bug'], statusFilters: ['todo'], negatedFilters: ['status', 'label'] },
    },
  ])('say $what', ({ tree, fields }) => {
    expect(simpleFromAdvancedFilter(tree)).toEqual({ ...EMPTY_SIMPLE_FILTER_FIELDS, ...fields })
  })

  // Each tree breaks one requirement of the simple form: "any" with two children, a nested group
  // even with one condition, a field used twice, and a negated property, for which there is no
  // field.
  it.each([
    { what: 'either of two', tree: group('any', [todo, bug]) },
    { what: 'a group', tree: group('all', [group('all', [todo])]) },
    { what: 'two conditions on one field', tree: group('all', [todo, condition('status', ['done'])]) },
    { what: 'what a property must not be', tree: group('all', [condition('property:size', ['3'], true)]) },
  ])("can't say $what", ({ tree }) => expect(simpleFromAdvancedFilter(tree)).toBeNull())
})

it('has a tree take flat property filters in, unless it would grow too deep', () => {
  // `gone` has no members, so it must not become a condition.
  const filters = { size: ['3'], gone: [] }
  const size = { field: 'property:size', values: ['3'] }
  const either = group('any', [todo, bug])
  expect(foldPropertyFiltersIntoTree(group('all', [todo]), filters)?.children).toMatchObject([todo, size])
  // The root keeps its id and changes to "all", while the former children move into a new "any"
  // group.
  expect(foldPropertyFiltersIntoTree(either, filters)).toMatchObject({
    id: either.id,
    match: 'all',
    children: [{ match: 'any', children: [todo, bug] }, size],
  })
  // Wrapping this root would put a group inside a group below the root, which is one level too
  // many.
  expect(foldPropertyFiltersIntoTree(group('any', [group('all', [todo])]), filters)).toBeNull()
  // With nothing to add, the very same object comes back.
  expect(foldPropertyFiltersIntoTree(either, {})).toBe(either)
})

it('puts nodes in the place of one, and never loses its root', () => {
  const tree = group('all', [todo, group('any', [bug])])
  const copy = condition('label', ['bug'])
  expect(editAdvancedFilter(tree, bug.id, (node) => [node, copy]).children[1]).toMatchObject({ children: [bug, copy] })
  expect(editAdvancedFilter(tree, todo.id, () => []).children).toHaveLength(1)
  // A condition can't be the root, so the edit empties the tree and keeps the root's id and match.
  expect(editAdvancedFilter(tree, tree.id, () => [todo])).toEqual({ ...tree, children: [] })
})

it('reads what it can of a stored tree', () => {
  // Only "agent:fern" is a usable actor: the others lack an id, have an unknown type, repeat it or
  // aren't text. "none" is valid for an assignee but not for a creator.
  const actors = ['none', 'member:', 'ghost:1', 'agent:fern', 'agent:fern', 4]
  const stored = {
    type: 'group',
    match: 'some',
    children: [
      { type: 'condition', id: 'kept', field: 'creator', negated: 'yes', values: actors },
      { type: 'condition', field: 'assignee', values: actors },
      {
        type: 'condition',
        field: 'property:size',
        values: ['3', '', { op: 'gt', value: '3' }, { op: 'like', value: '3' }],
      },
      { type: 'condition', field: 'property:', values: ['3'] },
      { type: 'condition', field: 'priority', values: 'high' },
      { type: 'group', match: 'any', children: [{ type: 'group', children: [todo] }, todo] },
      null,
    ],
  }
  // Unusable parts are dropped one by one and the rest survives. An unknown match becomes "all", a
  // negation other than a boolean becomes false, and values that aren't a list become an empty
  // one, with the condition kept. The property without an id, the group at the third level and the
  // null disappear.
  expect(sanitizeAdvancedFilter(stored)).toMatchObject({
    match: 'all',
    children: [
      { id: 'kept', negated: false, values: ['agent:fern'] },
      { values: ['none', 'agent:fern'] },
      { values: ['3', { op: 'gt', value: '3' }] },
      { field: 'priority', values: [] },
      { match: 'any', children: [todo] },
    ],
  })
  // The root must be a group with a list of children, or there is nothing to read.
  for (const broken of [todo, [], 'tree', { type: 'group' }]) expect(sanitizeAdvancedFilter(broken)).toBeNull()
})

it('signs trees alike that say the same', () => {
  const values = ['a', { op: 'gt', value: '3' }]
  // The trees differ in ids, in the order of values and in a status condition without values, none
  // of which changes what they match.
  const one = group('all', [condition('property:size', values), condition('status')])
  const other = group('all', [condition('property:size', values.toReversed())])
  expect(advancedFilterSignature(one)).toBe(advancedFilterSignature(other))
  expect(advancedFilterSignature(one)).not.toBe(advancedFilterSignature({ ...other, match: 'any' }))
})

describe('columns', () => {
  const hidden = ['cancelled', 'done']
  const done = condition('status', ['done'])
  // Each case lists only what differs from the usual result. Chosen statuses win over the tree, so
  // "done" stays hidden in the first case. If one status condition must hold for every issue, it
  // decides the columns. Otherwise the statuses that the tree mentions are just taken off the
  // hidden list: any(done, bug) leaves only "cancelled" hidden.
  it.each([
    { when: 'statuses are chosen', chosen: ['todo'], tree: group('all', [done]), statuses: ['todo'] },
    { when: 'every issue must meet one condition', tree: group('all', [done, bug]), statuses: ['done'] },
    {
      when: 'the only condition must not hold',
      tree: group('any', [condition('status', ['done'], true)]),
      statuses: ['done'],
      negated: true,
    },
    { when: 'a hidden status may appear', tree: group('any', [done, bug]), hiddenStatuses: ['cancelled'] },
    { when: 'two conditions hold', tree: group('all', [todo, done]), hiddenStatuses: ['cancelled'] },
    { when: 'no status is asked for', tree: group('all', [bug]) },
  ])('follow the filter when $when', ({ when: _, chosen = [], tree, ...expected }) => {
    const usual = { statuses: [], negated: false, hiddenStatuses: hidden }
    expect(statusColumnFilter(chosen, false, tree, hidden)).toEqual({ ...usual, ...expected })
  })
})
