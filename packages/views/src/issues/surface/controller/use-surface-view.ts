import { FILTER_FIELDS } from '@quorvel/core/issues/filters/filter-fields.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueViewMode, IssueViewState, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import { filtersWithin } from '@quorvel/core/issues/surface/table-query.ts'
import type { IssueTableGroup } from '@quorvel/core/types/issue-table.ts'
import { useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useBoardGrouping } from '../../grouping/use-board-grouping.ts'
import { useViewStore } from '../context/view-store.tsx'

/**
 * The view settings that affect the queries. The page subscribes only to these, so that collapsing a section or
 * resizing a column doesn't rerender all of it.
 */
const QUERY_FIELDS = [
  ...FILTER_FIELDS,
  'dateFilter',
  'viewMode',
  'grouping',
  'swimlaneGrouping',
  'sortBy',
  'sortDirection',
  'sortDirections',
  'showSubIssues',
  'hiddenStatuses',
  'ganttShowCompleted',
  'cardProperties',
] as const satisfies (keyof IssueViewState)[]
type QueryView = Pick<IssueViewState, (typeof QUERY_FIELDS)[number]>

export const queryViewOf = (state: IssueViewStoreState) =>
  Object.fromEntries(QUERY_FIELDS.map((field) => [field, state[field]])) as unknown as QueryView

/** The settings that decide which issues come first. */
const ORDER_FIELDS = [
  ...FILTER_FIELDS,
  'dateFilter',
  'grouping',
  'swimlaneGrouping',
  'sortBy',
  'sortDirection',
  'showSubIssues',
] as const satisfies (keyof IssueViewState)[]
export const orderOf = (state: IssueViewStoreState): unknown[] => ORDER_FIELDS.map((field) => state[field])

/** The groups into which the server sorts the issues of a board or of swimlanes. */
export function tableGroupOf({ viewMode, grouping, swimlaneGrouping }: QueryView): IssueTableGroup {
  if (viewMode === 'swimlane') return { kind: 'compound', primary: swimlaneGrouping, secondary: 'status' }
  const propertyId = propertyIdFromViewKey(grouping)
  if (propertyId !== null) return { kind: 'property', property_id: propertyId }
  return { kind: grouping === 'project' ? 'project' : 'assignee' }
}

/** Whether a page loads its issues by status. */
export const loadsByStatus = ({ viewMode, grouping }: Pick<QueryView, 'viewMode' | 'grouping'>): boolean =>
  viewMode === 'list' || (viewMode === 'board' && grouping === 'status')

/** Returns the view settings that decide which issues a page loads, and from which kind of request its view gets them. */
export function useSurfaceView(modes: readonly IssueViewMode[], scopeType: IssueSurfaceScope['type']) {
  const chosen = useViewStore(useShallow(queryViewOf))
  const { grouping } = useBoardGrouping(chosen.grouping)
  const stored = useMemo(() => ({ ...chosen, grouping }), [chosen, grouping])
  const view = useMemo(() => {
    const viewMode = modes.includes(stored.viewMode) ? stored.viewMode : (modes[0] ?? 'list')
    const within = { kind: scopeType === 'my' || scopeType === 'project' ? scopeType : 'workspace' } as const
    return { ...filtersWithin(stored, within), viewMode }
  }, [stored, modes, scopeType])
  const usesGantt = view.viewMode === 'gantt'
  const usesTable = view.viewMode === 'table'
  const usesStatuses = loadsByStatus(view)
  return { view, usesGantt, usesTable, usesStatuses, usesGroups: !usesGantt && !usesTable && !usesStatuses }
}

export type SurfaceView = ReturnType<typeof useSurfaceView>
