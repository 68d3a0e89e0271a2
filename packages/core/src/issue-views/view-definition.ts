import { hashKey } from '@tanstack/react-query'
import type { IssueView } from '../api/endpoints/views.ts'
import { simpleFromAdvancedFilter } from '../issues/filters/convert-filters.ts'
import {
  DIMENSION_LIST,
  effectiveNegatedFilters,
  type FilterDimension,
  filterDimensionHasSelection,
  NEGATABLE_FILTER_DIMENSIONS,
} from '../issues/filters/dimensions.ts'
import { FILTER_FIELDS, type IssueFilterFields } from '../issues/filters/filter-fields.ts'
import { advancedFilterSignature, propertyFilterField, pruneAdvancedFilter } from '../issues/filters/filter-tree.ts'
import { sanitizeAdvancedFilter } from '../issues/filters/stored-filter-tree.ts'
import { isSameValue } from '../lib/is-same-value.ts'
import { mergeViewStatePersisted } from '../issues/stores/stored-view-state.ts'
import { defaultViewState, type IssueViewState, type SavedViewStart } from '../issues/stores/view-state.ts'

const DISPLAY_FIELDS = [
  'showSubIssues',
  'viewMode',
  'grouping',
  'sortBy',
  'sortDirection',
  'cardProperties',
  'cardPropertyIds',
  'tableColumns',
  'tableGrouping',
  'tableHierarchy',
  'tableCalculation',
  'swimlaneGrouping',
  'ganttZoom',
  'ganttShowCompleted',
] as const satisfies (keyof IssueViewState)[]

/**
 * What a saved view stores. Folded, hidden and reordered groups and the date range aren't part of it: they belong to
 * the person.
 */
export interface IssueViewDefinition {
  query: Pick<IssueFilterFields, keyof IssueFilterFields>
  display: Pick<IssueViewState, (typeof DISPLAY_FIELDS)[number]>
}

const pick = <T, K extends keyof T>(from: T, fields: readonly K[]) =>
  Object.fromEntries(fields.map((field) => [field, from[field]])) as Pick<T, K>

export const issueViewDefinitionFromState = (state: IssueViewState): IssueViewDefinition => ({
  query: {
    ...pick(state, FILTER_FIELDS),
    negatedFilters: effectiveNegatedFilters(state),
    advancedFilter: pruneAdvancedFilter(state.advancedFilter),
  },
  display: pick(state, DISPLAY_FIELDS),
})

type StoredDefinition = Partial<Pick<IssueView, 'query' | 'display'>>

/**
 * The definition of a page that has just been opened from a view. Comparing with it shows whether the view has been
 * modified.
 */
export const issueViewSeedDefinition = ({ query, display }: StoredDefinition): IssueViewDefinition =>
  issueViewDefinitionFromState(mergeViewStatePersisted({ ...query, ...display }, defaultViewState()))

/** Serialises equal values to equal strings, regardless of the order of their keys. */
export const stableStringify = (value: unknown): string => hashKey([value])

/** Identifies the version of a view from which a page starts. */
export const savedViewStartOf = (view: StoredDefinition & Pick<IssueView, 'revision'>): SavedViewStart => ({
  revision: view.revision,
  definition: stableStringify(issueViewSeedDefinition(view)),
})

export type FilterMeaning = Omit<IssueFilterFields, 'advancedFilter'> & { advancedFilter: string }

/**
 * Filters in a comparable form. Switching to rules turns the same filters into a tree with new ids. A tree is therefore
 * compared by its equivalent simple filters, or else by a signature without ids.
 */
export function filterMeaning(query: IssueFilterFields): FilterMeaning {
  const tree = sanitizeAdvancedFilter(query.advancedFilter)
  if (!tree) return { ...query, advancedFilter: '' }
  const isFlatEmpty =
    !NEGATABLE_FILTER_DIMENSIONS.some((dimension) => filterDimensionHasSelection(query, dimension)) &&
    Object.values(query.propertyFilters).every((members) => members.length === 0)
  const simple = isFlatEmpty ? simpleFromAdvancedFilter(tree) : null
  return { ...query, ...simple, advancedFilter: simple ? '' : advancedFilterSignature(tree) }
}

export const sameFilterMeaning = (one: IssueFilterFields, other: IssueFilterFields): boolean =>
  isSameValue(filterMeaning(one), filterMeaning(other))

/** The fields of a query that contain each dimension's selection. */
export const DIMENSION_FIELDS: Record<FilterDimension, readonly (keyof IssueFilterFields)[]> = {
  ...(Object.fromEntries(Object.entries(DIMENSION_LIST).map(([dimension, list]) => [dimension, [list]])) as Record<
    FilterDimension,
    [keyof IssueFilterFields]
  >),
  assignee: ['assigneeFilters', 'includeNoAssignee'],
  project: ['projectFilters', 'includeNoProject'],
}

/** The keys of the filter chips whose condition differs from the saved view. */
export function modifiedFilterDimensions(view: StoredDefinition, state: IssueViewState): Set<string> {
  const saved = filterMeaning(issueViewSeedDefinition(view).query)
  const live = filterMeaning(issueViewDefinitionFromState(state).query)
  const differs = (...fields: (keyof FilterMeaning)[]) =>
    fields.some((field) => !isSameValue(saved[field], live[field]))

  const modified = new Set<string>()
  for (const dimension of NEGATABLE_FILTER_DIMENSIONS) {
    const isNegationChanged = saved.negatedFilters.includes(dimension) !== live.negatedFilters.includes(dimension)
    if (isNegationChanged || differs(...DIMENSION_FIELDS[dimension])) modified.add(dimension)
  }
  for (const id of Object.keys({ ...saved.propertyFilters, ...live.propertyFilters }))
    if (!isSameValue(saved.propertyFilters[id] ?? [], live.propertyFilters[id] ?? []))
      modified.add(propertyFilterField(id))
  if (differs('advancedFilter')) modified.add('advanced')
  if (differs('agentRunningFilter', 'agentIdleFilter')) modified.add('agentRunning')
  if (differs('unreadFilter')) modified.add('unread')
  return modified
}

/** Whether a view has no filters or settings yet, like one that was just created. */
export function isIssueViewUndefined(view: StoredDefinition & Partial<Pick<IssueView, 'scope_variant'>>): boolean {
  if (view.scope_variant && view.scope_variant !== 'any') return false
  const [seed, blank] = [issueViewSeedDefinition(view), issueViewSeedDefinition({})]
  return sameFilterMeaning(seed.query, blank.query) && isSameValue(seed.display, blank.display)
}
