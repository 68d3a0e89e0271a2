/*
 * Creates the store for how the projects page is displayed, with its sorting, hidden columns,
 * filters, layout and grouping. A shared factory builds it from the defaults, the two extra
 * setters and the conversion of stored data given here. The view type is derived from the store,
 * so it follows changes to the state.
 */
import { isRecord } from '../lib/is-record.ts'
import { createCollectionViewStore } from '../collections/create-collection-view-store.ts'

export type ProjectSortField =
  | 'name'
  | 'priority'
  | 'status'
  | 'progress'
  | 'start_date'
  | 'due_date'
  | 'last_activity'
  | 'created'
export type ProjectLayout = 'table' | 'board'
export type ProjectGrouping = 'status' | 'priority' | 'lead' | 'folder'

/**
 * Converts stored settings of older versions. Before version 1, rows had two densities. The comfortable one looked like
 * cards, so it becomes the board.
 */
export function migrateProjectViewState(persisted: unknown, version: number): unknown {
  // Values that aren't records pass through untouched, so null stays null.
  if (version >= 1 || !isRecord(persisted)) return persisted
  const { viewMode, ...kept } = persisted
  const { hiddenColumns } = kept
  // The set prevents a second start_date if it was hidden already. Without a stored array nothing
  // is spread, so no hiddenColumns key is added.
  const hidden = Array.isArray(hiddenColumns) && { hiddenColumns: [...new Set([...hiddenColumns, 'start_date'])] }
  return { ...kept, ...hidden, layout: viewMode === 'comfortable' ? 'board' : 'table' }
}

/**
 * Without the annotation both fields would be inferred as plain strings and not as their unions.
 */
const extraState: { layout: ProjectLayout; groupBy: ProjectGrouping } = { layout: 'table', groupBy: 'status' }

/** View settings of the projects page. */
export const useProjectViewStore = createCollectionViewStore({
  name: 'quorvel_projects_view',
  defaultSortField: 'last_activity',
  sortDefaultDirection: {
    name: 'asc',
    priority: 'asc',
    status: 'asc',
    progress: 'desc',
    start_date: 'asc',
    due_date: 'asc',
    last_activity: 'desc',
    created: 'desc',
  },
  defaultHiddenColumns: ['start_date', 'last_activity', 'created'],
  emptyFilters: { statuses: [] as string[], priorities: [] as string[], leads: [] as string[] },
  extraState,
  extraActions: (set) => ({
    setLayout: (layout: ProjectLayout) => set({ layout }),
    setGroupBy: (groupBy: ProjectGrouping) => set({ groupBy }),
  }),
  version: 1,
  migrate: migrateProjectViewState,
})
export type ProjectView = ReturnType<typeof useProjectViewStore.getState>
