/*
 * Runs one shared table of filter cases through the page's code in two directions. The first suite
 * converts the server's filters of a case to page fields, applies them to issues in memory and
 * expects the ids that the case lists. The second turns the same fields into a request and expects
 * to get the case's filters back. Both depend on `fieldsOf`, so a mistake in that conversion can
 * make either suite fail.
 */
import { describe, expect, it } from 'vitest'
// oxlint-disable-next-line house/layers -- the other side of the comparison, no part of core
import {
  type FilterCase,
  type FilterCaseIssue,
  filterCaseIssues,
  filterCases,
  today,
} from '../../../../../standins/workspace-server/src/issues/query/filter-cases.ts'
import { issueTableFilters } from '../surface/table-query.ts'
import { makeIssue } from '../testing/fake-api.ts'
import { applyIssueFilters } from './apply-issue-filters.ts'
import { DIMENSION_LIST, DIMENSION_QUERY_KEY, type FilterDimension, NEGATABLE_FILTER_DIMENSIONS } from './dimensions.ts'
import { emptyFilterFields, type IssueFilterFields } from './filter-fields.ts'
import { createFilterCondition, createFilterGroup, type FilterNode } from './filter-tree.ts'
import type { PropertyFilterMember, PropertyFilters } from './property-filter.ts'

/**
 * Names serve as ids, so results can be compared directly with the names in a case. `waitsFor` is
 * reduced to its length, because an issue carries only the number of its blockers.
 */
const issues = filterCaseIssues.map((named: FilterCaseIssue) =>
  makeIssue({
    id: named.name,
    status: named.status ?? 'todo',
    priority: (named.priority ?? 'none') as 'none',
    creator_type: 'member',
    creator_id: named.creator ?? 'me',
    project_id: named.project ?? null,
    parent_issue_id: named.parent ?? null,
    labels: (named.labels ?? []).map((id) => ({ id, name: id, color: '#ef4444' })),
    due_date: named.due ?? null,
    blocked_count: named.waitsFor?.length ?? 0,
    properties: named.properties ?? {},
    ...(named.assignee && { assignee_type: named.assignee[0], assignee_id: named.assignee[1] }),
  }),
)

/**
 * Despite the cast, this is undefined for a key that belongs to no negatable dimension. `treeOf`
 * relies on that to keep such field names as they are.
 */
const dimensionOf = (key: string) =>
  NEGATABLE_FILTER_DIMENSIONS.find((dimension) => DIMENSION_QUERY_KEY[dimension] === key) as FilterDimension

interface TableNode {
  match?: 'all' | 'any'
  children?: TableNode[]
  field?: string
  negate?: boolean
  values?: PropertyFilterMember[]
}
/**
 * The presence of `children` decides: even an empty list makes a group, and a node without it
 * becomes a condition.
 */
const treeOf = ({ match, children, field = '', negate, values }: TableNode): FilterNode =>
  children
    ? createFilterGroup(match, children.map(treeOf))
    : createFilterCondition(dimensionOf(field) ?? field, values, negate)

/** Converts the server's filters to those of a page. */
function fieldsOf({ filters }: FilterCase): IssueFilterFields {
  const fields = emptyFilterFields()
  // Translates twice: the dimension gives the server's key to read from and the page's field name
  // to write to.
  for (const dimension of NEGATABLE_FILTER_DIMENSIONS)
    Object.assign(fields, { [DIMENSION_LIST[dimension]]: filters[DIMENSION_QUERY_KEY[dimension]] ?? [] })
  // The page's tree needs a group at its root, so a lone condition ends up as null below.
  const tree = filters.advanced && treeOf(filters.advanced as TableNode)
  return {
    ...fields,
    includeNoAssignee: filters.include_no_assignee ?? false,
    includeNoProject: filters.include_no_project ?? false,
    negatedFilters: (filters.negate ?? []).map(dimensionOf),
    propertyFilters: (filters.properties ?? {}) as PropertyFilters,
    advancedFilter: tree?.type === 'group' ? tree : null,
    unreadFilter: filters.unread_issue_ids !== undefined,
  }
}

describe('a page finds among its issues what the server finds', () => {
  it.each(filterCases)('$when', (named) => {
    const fields = fieldsOf(named)
    const found = applyIssueFilters(
      issues,
      { ...fields, unreadOnly: fields.unreadFilter, showSubIssues: named.filters.include_sub_issues },
      {
        today,
        unreadIssueIds: new Set(named.filters.unread_issue_ids),
        projectStatusById: new Map([
          ['app', 'in_progress'],
          ['shop', 'paused'],
        ]),
        relation: { userId: 'me', myAgentIds: new Set(['fern']), mySquadIds: new Set() },
      },
    )
    // The order counts too: a case must list its finds in the order of `filterCaseIssues`, unless
    // filtering reorders them.
    expect(found.map(({ id }) => id)).toEqual(named.finds)
  })
})

describe('a page asks the server for what it means', () => {
  // Searching the serialized filters also finds due dates deep inside an advanced tree. Only then
  // is `today` expected in the request.
  const usesDueDates = ({ filters }: FilterCase) => JSON.stringify(filters).includes('due_dates')
  // The filters of these cases have no effect, so they can't be expected to come back unchanged.
  const meansNothing = new Set(['a negation without values', 'empty members, which drop out', 'only empty members'])
  it.each(filterCases.filter(({ when }) => !meansNothing.has(when)))('$when', (named) => {
    const sent = issueTableFilters(fieldsOf(named), { kind: 'workspace' }, today)
    // `toEqual` treats an undefined key like an absent one, so this takes both keys out of the
    // expected request.
    const addedByThePage = { include_sub_issues: undefined, unread_issue_ids: undefined }
    expect(sent).toEqual({ ...named.filters, ...addedByThePage, ...(usesDueDates(named) && { today }) })
  })
})
