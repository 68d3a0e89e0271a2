/*
 * Builds the state and actions shared by the stores of view settings. Most actions that depend on
 * the current state go through `change`, which hands Zustand the old state object when there is
 * nothing to do, and Zustand then notifies nobody. Plain setters call `set` directly and do
 * notify. The helpers at the end compute a partial state without touching the store, so several
 * actions can share them. State is replaced and never edited in place, because subscribers compare
 * references.
 */
import { movedTo } from '../../lib/item-order.ts'
import { toggled } from '../../lib/toggled.ts'
import type { StateCreator } from 'zustand'
import type { ActorRef } from '../../types/actor.ts'
import { isSameActor } from '../filters/actor-value.ts'
import { advancedFilterFromSimple, simpleFromAdvancedFilter } from '../filters/convert-filters.ts'
import {
  DIMENSION_LIST,
  effectiveNegatedFilters,
  EMPTY_SIMPLE_FILTER_FIELDS,
  type FilterDimension,
  filterDimensionHasSelection,
  isFilterDimension,
} from '../filters/dimensions.ts'
import { emptyFilterFields } from '../filters/filter-fields.ts'
import { propertyIdOfField } from '../filters/filter-tree.ts'
import { type PropertyFilterMember, propertyFilterValueKey } from '../filters/property-filter.ts'
import { defaultSortDirection, normalizeSort } from './sort.ts'
import {
  defaultViewState,
  type IssueSortField,
  type IssueViewState,
  type IssueViewStoreState,
  type SortDirection,
} from './view-state.ts'

type Change = Partial<IssueViewState>
/** Fields with a list of strings, to which values are added or removed. */
type ListField = {
  /**
   * Fields of another type become `never` and vanish from the union when the mapped type is
   * indexed: `cardPropertyIds` stays, `viewMode` drops out. A wrong field name passed to
   * `toggleIn` therefore doesn't compile.
   */
  [K in keyof IssueViewState]: IssueViewState[K] extends string[] ? K : never
}[keyof IssueViewState]
type FlagField = { [K in keyof IssueViewState]: IssueViewState[K] extends boolean ? K : never }[keyof IssueViewState]

/**
 * A member can be an object such as `{ op: 'gt', value: '3' }`, and two equal objects are
 * different references, so their keys are compared.
 */
const isSameMember = (one: PropertyFilterMember, other: PropertyFilterMember) =>
  propertyFilterValueKey(one) === propertyFilterValueKey(other)

/** The default settings and all actions, for every store of view settings. */
export const viewStoreSlice: StateCreator<IssueViewStoreState> = (set) => {
  /** An action returns undefined if it changes nothing, so that no component rerenders. */
  const change = (next: (state: IssueViewStoreState) => Change | undefined) => set((state) => next(state) ?? state)
  const flip = (field: FlagField) => () => change((state) => ({ [field]: !state[field] }))
  const toggleIn = (field: ListField) => (value: string) =>
    change((state) => ({ [field]: toggled<string>(state[field], value) }))
  // Actors are objects too and need `isSameActor`, because the caller's actor is rarely the same
  // reference as the one in the list.
  const toggleActorIn = (field: 'assigneeFilters' | 'creatorFilters') => (actor: ActorRef) =>
    change((state) => ({ [field]: toggled(state[field], actor, isSameActor) }))
  // Keeps the rule that no property is left with an empty list. If `size` holds one member and
  // that member is toggled off, `next` returns an empty list and the whole `size` entry goes.
  // Setting an empty list for a property without an entry changes nothing.
  const setMembers = (propertyId: string, next: (held: PropertyFilterMember[]) => PropertyFilterMember[]) =>
    change((state) => {
      const members = next(state.propertyFilters[propertyId] ?? [])
      if (members.length === 0) return withoutProperty(state, propertyId)
      return { propertyFilters: { ...state.propertyFilters, [propertyId]: members } }
    })

  return {
    ...defaultViewState(),

    setViewMode: (viewMode) => set({ viewMode }),
    setGrouping: (grouping) => set({ grouping }),
    setGanttZoom: (ganttZoom) => set({ ganttZoom }),
    toggleGanttShowCompleted: flip('ganttShowCompleted'),

    toggleStatusFilter: toggleIn('statusFilters'),
    togglePriorityFilter: toggleIn('priorityFilters'),
    toggleProjectFilter: toggleIn('projectFilters'),
    toggleProjectStatusFilter: toggleIn('projectStatusFilters'),
    toggleLabelFilter: toggleIn('labelFilters'),
    toggleRelationFilter: toggleIn('relationFilters'),
    toggleDueDateFilter: toggleIn('dueDateFilters'),
    toggleAssigneeFilter: toggleActorIn('assigneeFilters'),
    toggleCreatorFilter: toggleActorIn('creatorFilters'),
    toggleNoAssignee: flip('includeNoAssignee'),
    toggleNoProject: flip('includeNoProject'),
    // If the dimension is already in the wanted state, nothing happens. Otherwise a toggle is
    // certain to go in the right direction.
    setFilterNegated: (dimension, negated) =>
      change(({ negatedFilters }) =>
        negatedFilters.includes(dimension) === negated
          ? undefined
          : { negatedFilters: toggled(negatedFilters, dimension) },
      ),
    togglePropertyFilter: (id, member) => setMembers(id, (held) => toggled(held, member, isSameMember)),
    setPropertyFilterValues: (id, members) => setMembers(id, () => members),
    setDateFilter: (dateFilter) => set({ dateFilter }),
    // Running and idle exclude each other, so each of the two toggles also resets the other flag.
    toggleAgentRunningFilter: () =>
      change(({ agentRunningFilter }) => ({ agentRunningFilter: !agentRunningFilter, agentIdleFilter: false })),
    toggleAgentIdleFilter: () =>
      change(({ agentIdleFilter }) => ({ agentIdleFilter: !agentIdleFilter, agentRunningFilter: false })),
    toggleUnreadFilter: flip('unreadFilter'),
    setAdvancedFilter: (advancedFilter) => set({ advancedFilter }),
    // The tree is built from the old `state`, so the simple filters are still readable although
    // the same change empties them. They have to be emptied, or they would apply beside the tree.
    // The clone keeps stores from sharing the lists of the constant. An existing tree is left as
    // it is.
    enterAdvancedFilter: () =>
      change((state) =>
        state.advancedFilter
          ? undefined
          : {
              ...structuredClone(EMPTY_SIMPLE_FILTER_FIELDS),
              advancedFilter: advancedFilterFromSimple(state, effectiveNegatedFilters(state)),
            },
      ),
    // The simple filters and the removal of the tree arrive in one update, so subscribers never
    // see both forms or neither. Without a tree, or with one that has no simple form, the state
    // stays.
    exitAdvancedFilter: () =>
      change(({ advancedFilter }) => {
        const simple = advancedFilter && simpleFromAdvancedFilter(advancedFilter)
        return simple ? { ...simple, advancedFilter: null } : undefined
      }),
    clearFilters: (baseline) => set({ ...(baseline?.raw ?? emptyFilterFields()), dateFilter: null }),
    // `set` merges, so fields that the snapshot lacks keep their current values.
    resetFiltersTo: (snapshot) => set(snapshot),
    clearFilterDimension: (dimension) =>
      change((state) =>
        isFilterDimension(dimension)
          ? withoutDimension(state, dimension)
          : withoutProperty(state, propertyIdOfField(dimension) ?? ''),
      ),

    // The direction last used for this field wins over its default. A first sort by `created_at`
    // gives "desc", a first sort by `title` gives "asc".
    setSortBy: (field) =>
      change((state) => sortedBy(state, field, state.sortDirections[field] ?? defaultSortDirection(field))),
    setSortDirection: (direction) => change((state) => sortedBy(state, state.sortBy, direction)),
    toggleCardProperty: (key) =>
      change(({ cardProperties }) => ({ cardProperties: { ...cardProperties, [key]: !cardProperties[key] } })),
    toggleCardPropertyId: toggleIn('cardPropertyIds'),
    toggleShowSubIssues: flip('showSubIssues'),
    hideStatus: (key) =>
      change(({ hiddenStatuses }) =>
        hiddenStatuses.includes(key) ? undefined : { hiddenStatuses: [...hiddenStatuses, key] },
      ),
    showStatus: (key) =>
      change(({ hiddenStatuses }) =>
        hiddenStatuses.includes(key)
          ? { hiddenStatuses: hiddenStatuses.filter((hidden) => hidden !== key) }
          : undefined,
      ),
    toggleListCollapsed: toggleIn('listCollapsedStatuses'),

    setSwimlaneGrouping: (swimlaneGrouping) => set({ swimlaneGrouping }),
    // Orders are kept per grouping, so the lanes of the other groupings return in their old order
    // after a switch.
    setSwimlaneOrder: (order) =>
      change(({ swimlaneGrouping, swimlaneOrders }) => ({
        swimlaneOrders: { ...swimlaneOrders, [swimlaneGrouping]: order },
      })),
    toggleSwimlaneCollapsed: (laneKey) =>
      change(({ swimlaneGrouping, collapsedSwimlanes }) => ({
        collapsedSwimlanes: {
          ...collapsedSwimlanes,
          [swimlaneGrouping]: toggled(collapsedSwimlanes[swimlaneGrouping], laneKey),
        },
      })),

    // The title can't be removed, because it has to stay the first column. Columns are matched by
    // key alone, so one with a width is found as well, and its width is lost when it is removed.
    toggleTableColumn: (key) =>
      change(({ tableColumns }) =>
        key === 'title'
          ? undefined
          : { tableColumns: toggled(tableColumns, { key }, (one, other) => one.key === other.key) },
      ),
    // Nothing may move the title or take its place. For an unknown key `movedTo` gives no list,
    // which counts as no change.
    reorderTableColumn: (active, over) =>
      change(({ tableColumns }) => {
        if (active === 'title' || over === 'title') return undefined
        const moved = movedTo(tableColumns, active, over, ({ key }) => key)
        return moved && { tableColumns: moved }
      }),
    // Without a width, the column is rebuilt from its key alone, which removes an earlier width
    // instead of storing `undefined`.
    setTableColumnWidth: (key, width) =>
      change(({ tableColumns }) => ({
        tableColumns: tableColumns.map((column) =>
          column.key === key ? { key, ...(width !== undefined && { width }) } : column,
        ),
      })),
    setTableSearch: (tableSearch) => set({ tableSearch }),
    setTableGrouping: (tableGrouping) => set({ tableGrouping }),
    setTableCalculation: (tableCalculation) => set({ tableCalculation }),
    toggleTableHierarchy: flip('tableHierarchy'),
    toggleTableGroupCollapsed: toggleIn('tableCollapsedGroups'),
    toggleTableParentCollapsed: toggleIn('tableCollapsedParents'),
  }
}

/**
 * Remembers the direction after `normalizeSort`, not the requested one: "desc" for `position` is
 * both applied and remembered as "asc". Directions of other fields are kept.
 */
function sortedBy({ sortDirections }: IssueViewState, field: IssueSortField, direction: SortDirection): Change {
  const sort = normalizeSort(field, direction)
  return { ...sort, sortDirections: { ...sortDirections, [field]: sort.sortDirection } }
}

/**
 * A dimension is cleared together with its "no assignee" or "no project" flag and its negation.
 * Otherwise a leftover negation would silently apply to the next value selected. Returns undefined
 * if there is neither a selection nor a negation.
 */
function withoutDimension(state: IssueViewState, dimension: FilterDimension): Change | undefined {
  const { negatedFilters } = state
  if (!filterDimensionHasSelection(state, dimension) && !negatedFilters.includes(dimension)) return undefined
  return {
    [DIMENSION_LIST[dimension]]: [],
    ...(dimension === 'assignee' && { includeNoAssignee: false }),
    ...(dimension === 'project' && { includeNoProject: false }),
    negatedFilters: negatedFilters.filter((negated) => negated !== dimension),
  }
}

/**
 * `Object.hasOwn` keeps inherited names such as `constructor` from passing as entries. The record
 * is rebuilt without the id, because deleting the key would alter the state that subscribers still
 * hold.
 */
function withoutProperty({ propertyFilters }: IssueViewState, id: string): Change | undefined {
  if (!Object.hasOwn(propertyFilters, id)) return undefined
  return { propertyFilters: Object.fromEntries(Object.entries(propertyFilters).filter(([held]) => held !== id)) }
}
