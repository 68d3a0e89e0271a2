/*
 * Turns a server query into the table of issues on the screen. The branches load the issues,
 * `useTableRows` makes one flat list of issue, group and load-more rows from them, and `DataTable`
 * draws the part of the list near the visible area. Drawing further down triggers `readAhead`,
 * which requests the next page, and its rows come back the same way. The shared `meta` supplies
 * the cells and the toolbar with labels, lookups and actions. The ids of the loaded issues also go
 * to the selection cells and to the published columns.
 */
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQuery } from '@tanstack/react-query'
import { useTable } from '@tanstack/react-table'
import { useCallback, useEffect, useMemo, useRef } from 'react'
import { DataTable, type DataTableHandle } from '../../layout/data-table/data-table.tsx'
import { dataTableFeatures, type DataTableRow } from '../../layout/data-table/data-table-model.ts'
import { useRestoredScrollOffset, useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { usePublishedColumns } from '../peek/use-published-columns.ts'
import { useScrollKey, useViewStore } from '../surface/context/view-store.tsx'
import type { TableViewProps } from '../surface/views/surface-view-props.ts'
import { useTableBranches } from './branches/use-table-branches.ts'
import { LoadedIdsContext } from './cells/select-cells.tsx'
import { useColumnWidths } from './columns/use-column-widths.ts'
import { useTableColumns } from './columns/use-table-columns.ts'
import { useTableExport } from './export/use-table-export.ts'
import { IssueTableGroupRow } from './rows/issue-table-group-row.tsx'
import { IssueTableLoadMoreRow } from './rows/issue-table-load-more-row.tsx'
import { IssueTableRow, PassingTableRow } from './rows/issue-table-row.tsx'
import type { IssueTableRowItem } from './rows/table-rows.ts'
import { useTableRows } from './rows/use-table-rows.ts'
import { TableToolbar } from './table-toolbar.tsx'
import { useTableViewMeta } from './use-table-view-meta.ts'

/** The title and the columns before it stay visible when scrolling sideways. */
const columnPinning = { start: ['select', 'title'], end: [] }
/**
 * Loads the next page this many rows before the end. A held arrow key needs about a second for them, so it doesn't
 * have to wait.
 */
const ROWS_AHEAD = 30
/**
 * Positions of rows that aren't drawn are computed from these heights, so they have to match what
 * the row components draw. A group with ten issues takes 50 + 10 × 36 = 410 pixels.
 */
const rowHeight = ({ original }: DataTableRow<IssueTableRowItem>) => (original.kind === 'group' ? 50 : 36)

/** Shows issues as rows with their fields as columns. Loads more rows as the user scrolls. */
export function TableView({
  serverQuery,
  childProgressMap,
  search,
  onSearchChange,
  onLoadedIssuesChange,
  onCreateIssue,
  exportIssues,
  resolveExportLookups,
}: TableViewProps) {
  const projectMap = useProjectMap()
  const grouping = useViewStore((state) => state.tableGrouping)
  const hierarchy = useViewStore((state) => state.tableHierarchy)
  const toggleGroup = useViewStore((state) => state.toggleTableGroupCollapsed)
  const branches = useTableBranches({ query: serverQuery, grouping, hierarchy })
  const { rows, issues, ids } = useTableRows({ branches, hierarchy, projectMap })

  // Reports to the parent after rendering, since a component must not update another one while it
  // renders. It runs again when the list gets a new identity, not when its content is equal.
  useEffect(() => onLoadedIssuesChange(issues), [issues, onLoadedIssuesChange])

  const meta = useTableViewMeta({ childProgressMap, projectMap, onCreateIssue })
  const { columnSizing, onColumnSizingChange, onResized } = useColumnWidths()
  // The second argument is true once the title has a width of its own among the stored sizes.
  const columns = useTableColumns(meta, columnSizing['title'] !== undefined)
  // Tells the heads which order is in force, for example `{ id: 'status', desc: true }`. The table
  // itself sorts nothing, because `manualSorting` takes the rows in the order they come in.
  const sorting = useMemo(
    () => [{ id: meta.sortBy, desc: meta.sortDirection === 'desc' }],
    [meta.sortBy, meta.sortDirection],
  )
  const table = useTable({
    features: dataTableFeatures,
    data: rows,
    columns,
    // Identifies a row by its key rather than its index, which would shift for all later rows when
    // one is inserted above.
    getRowId: ({ key }) => key,
    state: { columnSizing, columnPinning, sorting },
    onColumnSizingChange,
    manualSorting: true,
    meta,
  })

  const handle = useRef<DataTableHandle>(null)
  // Searches the rows by key, which for an issue is its id. The list has to be the one drawn last,
  // hence the dependency on `rows`.
  const reveal = useCallback(
    (issueId: string) => handle.current?.revealRow(rows.findIndex(({ key }) => key === issueId)),
    [rows],
  )
  // Publishes the table as a single column that holds all loaded issues.
  usePublishedColumns(
    useMemo(() => [ids], [ids]),
    reveal,
  )

  const readAhead = useCallback(
    (from: number) => {
      // Looks at the rows from `from` on, up to 30 of them. With a load-more row at index 100,
      // `from` = 70 ends at 99 and finds nothing, while 71 reaches it. The loop doesn't stop at
      // the first match, because several groups can end within that stretch. Rows in a state other
      // than "has_more" are passed over.
      for (const row of rows.slice(from, from + ROWS_AHEAD))
        if (row.kind === 'load_more' && row.isNextPage && row.state === 'has_more') row.onLoad?.()
    },
    [rows],
  )

  const columnCount = columns.length
  const renderRow = useCallback(
    ({ original: item }: DataTableRow<IssueTableRowItem>) => {
      // Group and load-more rows fill the whole width and need the number of columns for it. Null
      // leaves an issue to `rowComponent`.
      if (item.kind === 'group') return <IssueTableGroupRow {...{ item, columnCount }} onToggle={toggleGroup} />
      return item.kind === 'load_more' ? <IssueTableLoadMoreRow {...{ item, columnCount }} /> : null
    },
    [columnCount, toggleGroup],
  )
  const openRow = useCallback(
    ({ original }: DataTableRow<IssueTableRowItem>, event: React.MouseEvent) => {
      // Clicks on group and load-more rows open nothing.
      if (original.kind === 'issue') meta.openIssue(original.issue, event)
    },
    [meta],
  )
  const { running, handleExport } = useTableExport({ meta, loaded: issues, exportIssues, resolveExportLookups })
  const scrollKey = useScrollKey('table')
  return (
    <LoadedIdsContext value={ids}>
      <TableToolbar
        {...{ meta, search, onSearchChange }}
        exporting={running}
        onExport={(mode) => void handleExport(mode)}
      />
      <DataTable
        table={table}
        handle={handle}
        className="flex-1"
        virtualizeRows
        virtualRowHeight={rowHeight}
        onResized={onResized}
        onRowClick={openRow}
        renderRow={renderRow}
        rowComponent={IssueTableRow}
        renderPassing={renderPassing}
        virtualOverscan={6}
        onDrawnUpTo={readAhead}
        scrollContainerRef={useRestoredScrollRef(scrollKey)}
        scrollContainerAttributes={{ 'data-tab-scroll-root': scrollKey }}
        // Keeps rows clear of the toolbar of selected issues.
        scrollContainerClassName="scroll-pb-16 pb-16"
        initialScrollTop={useRestoredScrollOffset(scrollKey)}
      />
    </LoadedIdsContext>
  )
}

const renderPassing = (row: DataTableRow<IssueTableRowItem>) => <PassingTableRow row={row} />

/**
 * One shared array, so that the map below keeps its identity until there is data. A new array in
 * each render would give a new map each time, and with it a new `meta` for all cells.
 */
const noProjects: Project[] = []

/**
 * Finds projects by id. The map is empty until the list has been loaded, so a lookup can come back
 * undefined.
 */
function useProjectMap(): ReadonlyMap<string, Project> {
  const { data } = useQuery(projectListOptions(useWorkspaceId()))
  const projects = data?.projects ?? noProjects
  return useMemo(() => new Map(projects.map((project) => [project.id, project])), [projects])
}
