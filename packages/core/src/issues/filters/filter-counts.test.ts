/*
 * Checks the numbers shown next to filters: how many issues each value has, counted locally or
 * read from the server, and how many filters are active compared with a view. The last test covers
 * resetting a single dimension to that view. Views pass through `baselineFromQuery` first, as the
 * count and the reset both take its result.
 */
import { expect, it } from 'vitest'
import { makeIssue } from '../testing/fake-api.ts'
import { getActiveFilterCount } from './active-filter-count.ts'
import { withDimensionReset } from './clear-dimension.ts'
import { countIssues, countsFromFacets } from './filter-counts.ts'
import { emptyFilterFields, type IssueFilterFields } from './filter-fields.ts'
import { createFilterCondition, createFilterGroup } from './filter-tree.ts'
import { baselineFromQuery } from './view-baseline.ts'

it('counts the issues of each value, and none for numbers', () => {
  // The first issue has no project and the second no assignee, which gives one of each below.
  // `false` must be counted like any other value, while the number 3 must not.
  const counts = countIssues([
    makeIssue({ status: 'done', assignee_type: 'agent', assignee_id: 'fern', properties: { sealed: false, size: 3 } }),
    makeIssue({ status: 'done', project_id: 'p', properties: { sealed: false, tags: ['a', 'b'], empty: [] } }),
  ])
  expect(counts).toMatchObject({
    status: new Map([['done', 2]]),
    assignee: new Map([['agent:fern', 1]]),
    noAssignee: 1,
    noProject: 1,
  })
  // As a plain object, the result may have more keys than the expected one, so `empty` needs no
  // mention. The maps inside must match completely, which proves that `size` has no counts.
  expect(Object.fromEntries(counts.property)).toMatchObject({
    sealed: new Map([['false', 2]]),
    size: new Map(),
    tags: new Map([
      ['a', 1],
      ['b', 1],
    ]),
  })
})

it('reads the counts of the server, whose key for nobody has a place of its own', () => {
  const values = [
    { key: '__none__', count: 7 },
    { key: 'member:mira', count: 2 },
  ]
  // The second facet repeats the values under a kind that isn't counted, so it must leave the
  // result alone.
  const facets = [
    { kind: 'assignee' as const, values },
    { kind: 'working_agents' as const, values },
  ]
  expect(countsFromFacets({ facets })).toMatchObject({ noAssignee: 7, assignee: new Map([['member:mira', 2]]) })
})

/**
 * Builds a new tree on each call, so the filter and the view in one case differ in their ids and
 * must still be seen as equal. The label condition has no values, which is why the tree counts as
 * 2 and not 3.
 */
const tree = () =>
  createFilterGroup('any', [
    createFilterCondition('status', ['done']),
    createFilterCondition('priority', ['high']),
    createFilterCondition('label'),
  ])

it.each<{ what: string; filters: Partial<IssueFilterFields>; view?: Partial<IssueFilterFields>; count: number }>([
  {
    what: 'nobody and somebody as one',
    filters: { includeNoAssignee: true, assigneeFilters: [{ type: 'agent', id: 'a' }] },
    count: 1,
  },
  { what: 'each rule with a value', filters: { advancedFilter: tree() }, count: 2 },
  { what: 'no rules of the view', filters: { advancedFilter: tree() }, view: { advancedFilter: tree() }, count: 0 },
  {
    what: 'only what goes beyond the view',
    filters: { statusFilters: ['done'], unreadFilter: true },
    view: { statusFilters: ['done'] },
    count: 1,
  },
  {
    what: 'a filter that the view sets the other way round',
    filters: { statusFilters: ['done'] },
    view: { statusFilters: ['done'], negatedFilters: ['status'] },
    count: 1,
  },
])('counts $what', ({ filters, view, count }) => {
  const baseline = view ? baselineFromQuery(view) : null
  expect(getActiveFilterCount({ ...emptyFilterFields(), ...filters }, baseline)).toBe(count)
})

it('takes one dimension back to the view, with its direction', () => {
  const baseline = baselineFromQuery({
    statusFilters: ['done'],
    negatedFilters: ['status'],
    propertyFilters: { size: ['s'] },
  })
  // `negatedFilters` is empty here, so the reset must bring back the direction of the view as well
  // as its values.
  const changed = {
    ...emptyFilterFields(),
    statusFilters: ['todo'],
    labelFilters: ['bug'],
    propertyFilters: { other: ['x'] },
  }
  expect(withDimensionReset(changed, 'status', baseline)).toMatchObject({
    statusFilters: ['done'],
    negatedFilters: ['status'],
    labelFilters: ['bug'],
  })
  expect(withDimensionReset(changed, 'property:size', baseline).propertyFilters).toEqual({ other: ['x'], size: ['s'] })
  // The view has no selection for `other`, so its reset removes the entry. `size` stays absent
  // because only the named property is reset.
  expect(withDimensionReset(changed, 'property:other', baseline).propertyFilters).toEqual({})
})
