/*
 * Renders a collection as a grid with a header row, optional group headings, selection, keyboard
 * control and a "load more" button. Rows or groups are first flattened into one list of items, in
 * which a number is a row's index and an object is a group heading. Rendering, scrolling and the
 * cursor all work from that list, so an item's position and a row's index must not be mixed up.
 * Long lists that scroll themselves mount their items through a windowing component, while short,
 * embedded or loading ones render in full. Selected ids stay with the caller and change only
 * through callbacks.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { latinKey } from '@quorvel/core/shortcuts/latin-key.ts'
import { isListKeyOnControl } from '@quorvel/core/shortcuts/shortcut-target.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Skeleton } from '@quorvel/ui/components/skeleton.tsx'
import { useCallback, useId, useMemo, useRef, useState, type CSSProperties, type ReactNode } from 'react'
import { useRestoredScrollOffset, useRestoredScrollRef } from '../../platform/scroll-restoration.tsx'
import { CollectionHeaderRow } from './collection-header-row.tsx'
import { collectionItems, HEADER_HEIGHT } from './collection-items.ts'
import { cellClass, CollectionRowView, onlyWide, rowGrid } from './collection-row-view.tsx'
import type { CollectionColumn, CollectionGroup, CollectionSelection, CollectionSort } from './collection-types.ts'
import { columnTracks, shownColumns } from './column-tracks.ts'
import { selectionOfAll } from './row-selection.ts'
import { useListControl } from './use-list-control.ts'
import { usePageShortcut } from './use-page-shortcut.ts'
import { WindowedItems } from './windowed-items.tsx'

/** Longer lists render only the visible rows. */
const VIRTUALIZE_AFTER = 80
const SKELETON_ROWS = 6
/** The toolbar of selected rows covers this much at the bottom. The scroll container has the same padding. */
const TOOLBAR_SPACE = 64

/**
 * The props about opening a row are not destructured by the component. They reach `useListControl`
 * through the rest object, and so would any new prop that is not destructured.
 */
export interface CollectionListProps<Row> {
  /** Accessible name of the list. */
  label: string
  columns: readonly CollectionColumn<Row>[]
  hiddenColumns?: readonly string[]
  rows?: readonly Row[]
  /** The rows in groups. Replaces `rows`. */
  groups?: readonly CollectionGroup<Row>[]
  /** Read once on mount, so that an inline function doesn't recompute every row. */
  getRowId: (row: Row) => string
  /** The path that a row links to. */
  getRowHref?: (row: Row) => string | null | undefined
  /** Title of a new tab that the row opens in. */
  getRowTitle?: (row: Row) => string
  /** Called right before the row's page replaces this one. */
  onRowNavigate?: (row: Row) => void
  /** Click handler for rows without a link. */
  onRowOpen?: (row: Row) => void
  /** Returns a `CollectionRowMenu`, or nothing for a row without a menu. */
  rowMenu?: (row: Row) => ReactNode
  getRowClassName?: (row: Row) => string | undefined
  sort?: CollectionSort
  selection?: CollectionSelection<Row>
  loading?: boolean
  empty?: ReactNode
  /**
   * The button needs `onLoadMore` as well, and it stays hidden while `loading` is set.
   */
  hasMore?: boolean
  loadingMore?: boolean
  onLoadMore?: () => void
  /** The caller provides the scroll container. All rows are then rendered. */
  embedded?: boolean
  scrollKey?: string
  /** Handle the arrow keys, "j" and "k" even while no element has the focus. */
  pageShortcuts?: boolean
  className?: string
}

/**
 * One shared array, because a default of `[]` in the parameters would be new on each render and
 * make the memoized list recompute for callers that pass only `groups`.
 */
const noRows: readonly never[] = []

/** The list of a collection page. Fully controlled: rows, selection and order are props, changes are callbacks. */
export function CollectionList<Row>({
  label,
  columns: allColumns,
  hiddenColumns,
  rows = noRows,
  groups,
  getRowId,
  rowMenu,
  getRowClassName,
  sort,
  selection,
  loading = false,
  empty,
  hasMore = false,
  loadingMore = false,
  onLoadMore,
  embedded = false,
  scrollKey = 'collection',
  pageShortcuts = !embedded,
  className,
  ...opening
}: CollectionListProps<Row>) {
  const { t } = useT('layout')
  const listId = useId()
  const grid = useRef<HTMLDivElement>(null)
  // State instead of a ref, so that attaching the element causes a render that hands it to the
  // windowed items. It stays null in an embedded list.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const restore = useRestoredScrollRef(scrollKey)
  const savedOffset = useRestoredScrollOffset(scrollKey)
  // Must keep its identity between renders. React detaches and reattaches a changed ref callback,
  // which would set the state again each time.
  const attachScroller = useCallback(
    (element: HTMLElement | null) => {
      setScroller(element)
      restore(element)
    },
    [restore],
  )

  const columns = useMemo(() => shownColumns(allColumns, hiddenColumns), [allColumns, hiddenColumns])
  // The function is wrapped because `useState` calls a function it is given, and `getRowId` would
  // then run without a row.
  const [idOf] = useState(() => getRowId)
  const list = useMemo(() => collectionItems(rows, groups, idOf), [rows, groups, idOf])
  const isSelectable = selection?.isSelectable
  // `list.ids` and `list.rows` run in parallel, so one index finds both. An inline `isSelectable`
  // makes this recompute on every render.
  const selectableIds = useMemo(
    () => (isSelectable ? list.ids.filter((_, index) => isSelectable(list.rows[index]!)) : list.ids),
    [list, isSelectable],
  )
  const selectedIds = selection?.selectedIds
  const allChecked = useMemo(
    () => selectedIds !== undefined && selectionOfAll(selectedIds, selectableIds),
    [selectedIds, selectableIds],
  )

  // Group headings count too: 80 items still render in full, 81 are windowed.
  const isVirtual = !embedded && !loading && list.items.length > VIRTUALIZE_AFTER
  // The prefix keeps element ids apart when two lists show the same row. The active descendant and
  // the scrolling below both rely on this format.
  const rowElementId = (id: string) => `${listId}-row-${id}`
  // Takes a row's index, not its position among the items. A row that is already fully visible
  // causes no scrolling when the list is windowed.
  const scrollToRow = (index: number) => {
    if (!isVirtual || !scroller) {
      // The cursor's row may not be rendered yet, but its position is already known.
      document.getElementById(rowElementId(list.ids[index]!))?.scrollIntoView({ block: 'nearest' })
      return
    }
    const item = list.itemOfRow(index)
    // An item ends where the next one starts, so `starts` needs one entry more than there are
    // items. If the header were 40 high, a row from 400 to 436 would give an end of 540, and a
    // container 500 high at offset 0 would scroll to 40.
    const [top, end] = [list.starts[item]!, list.starts[item + 1]! + HEADER_HEIGHT + TOOLBAR_SPACE]
    // Scrolling to the row's start places it just below the sticky header, which takes up the same
    // height above the first item.
    if (top < scroller.scrollTop) scroller.scrollTo({ top })
    else if (end > scroller.scrollTop + scroller.clientHeight) scroller.scrollTo({ top: end - scroller.clientHeight })
  }
  // Without `preventScroll`, the browser could scroll the grid into view and lose the reader's
  // position.
  const focusGrid = () => grid.current?.focus({ preventScroll: true })
  const control = useListControl({ list, selection, selectableIds, scrollToRow, focusGrid, ...opening })
  usePageShortcut(
    grid,
    (event) => {
      const isFree = document.activeElement === document.body || isListKeyOnControl(event)
      if (!isFree || !/^(Arrow(Up|Down)|[jk])$/i.test(latinKey(event))) return
      // The focus moves even if the key is then not handled, but the browser's default action is
      // prevented only for a handled key.
      focusGrid()
      if (control.handleKey(event, true)) event.preventDefault()
    },
    { disabled: !pageShortcuts },
  )

  const selectRow = t(($) => $.collection.select_row)
  // With `onRowOpen`, every row opens. With only `getRowHref`, a row whose path is null or empty
  // doesn't.
  const opensRows = opening.getRowHref !== undefined || opening.onRowOpen !== undefined
  // Takes a position among the items. The row index for assistive technology starts at 1 and
  // counts the header, so position 0 becomes 2, and the last of 100 items becomes 101, which
  // equals `aria-rowcount`.
  const renderItem = (position: number) => {
    const item = list.items[position]!
    // Tests the type, not truthiness, because 0 is a valid row index.
    if (typeof item !== 'number') return <GroupHeading key={`group ${item.key}`} group={item} />
    const [row, id] = [list.rows[item]!, list.ids[item]!]
    return (
      <CollectionRowView
        key={id}
        row={row}
        id={id}
        elementId={rowElementId(id)}
        rowIndex={isVirtual ? position + 2 : undefined}
        columns={columns}
        actions={control.rows}
        opens={opensRows && Boolean(opening.onRowOpen ?? opening.getRowHref?.(row))}
        selectable={selection !== undefined && (isSelectable?.(row) ?? true)}
        selected={selectedIds?.has(id)}
        selectLabel={selection?.getLabel?.(row) ?? selectRow}
        hasCursor={control.ringedId === id}
        rowMenu={rowMenu}
        className={getRowClassName?.(row)}
      />
    )
  }

  // Depends on whether the props are present, not on single rows, so the tracks stay the same when
  // some rows have no menu or can't be selected.
  const tracks = columnTracks(columns, { hasSelection: selection !== undefined, hasMenu: rowMenu !== undefined })
  const isEmpty = !loading && list.items.length === 0
  const table = (
    <>
      <div
        ref={grid}
        role="grid"
        tabIndex={0}
        aria-label={label}
        aria-busy={loading || undefined}
        aria-multiselectable={selection !== undefined || undefined}
        aria-activedescendant={control.ringedId && rowElementId(control.ringedId)}
        aria-rowcount={isVirtual ? list.items.length + 1 : undefined}
        data-slot="collection-list"
        data-selecting={selectedIds?.size ? true : undefined}
        style={{ '--wide': tracks.wide, '--narrow': tracks.narrow, '--least': `${tracks.minWidth}px` } as CSSProperties}
        className={cn(
          'px-2 focus-inset select-none data-pressed:outline-none @2xl:min-w-(--least)',
          // The cursor's row has its own focus ring.
          control.ringedId && 'outline-none',
          className,
        )}
        {...control.gridHandlers}
      >
        <CollectionHeaderRow
          columns={columns}
          sort={sort}
          hasMenu={rowMenu !== undefined}
          isSticky={!embedded}
          all={
            selection && {
              checked: allChecked,
              disabled: selectableIds.length === 0,
              label: selection.allLabel,
              onToggle: () => {
                // Clears the whole selection, including ids that are not among the current rows.
                // Any result other than `true` selects all instead.
                if (allChecked === true) selection.onChange(new Set())
                else control.selectAll()
                focusGrid()
              },
            }
          }
        />
        {loading && <SkeletonRows columns={columns} hasSelection={selection !== undefined} />}
        {!loading && !isVirtual && list.items.map((_, position) => renderItem(position))}
        {isVirtual && (
          <WindowedItems starts={list.starts} scroller={scroller} initialOffset={savedOffset ?? 0}>
            {renderItem}
          </WindowedItems>
        )}
      </div>
      {isEmpty && empty}
      {hasMore && onLoadMore && !loading && (
        <div className="flex justify-center py-3">
          <Button variant="ghost" size="sm" loading={loadingMore} onClick={onLoadMore}>
            {loadingMore ? t(($) => $.collection.loading_more) : t(($) => $.collection.load_more)}
          </Button>
        </div>
      )}
    </>
  )
  if (embedded) return <div className="@container overflow-x-auto">{table}</div>
  // The scroll padding makes `scrollIntoView` leave space for the toolbar in lists that are not
  // windowed, as `TOOLBAR_SPACE` does in the calculation for windowed ones.
  return (
    <div
      ref={attachScroller}
      data-tab-scroll-root={scrollKey}
      className="@container min-h-0 flex-1 scroll-pb-16 overflow-auto overscroll-contain pb-16"
    >
      {table}
    </div>
  )
}

/**
 * The height is fixed because windowing needs each item's position before it is rendered: 8px
 * above, 40px for the bar and 2px below make 50px. A count of 0 is still shown.
 */
const GroupHeading = <Row,>({ group: { label, count, actions } }: { group: CollectionGroup<Row> }) => (
  <div role="row" data-slot="collection-group" className="h-[50px] pt-2 pb-0.5">
    <div className="flex h-10 items-center gap-2 rounded-issue-group-header bg-surface-sunken px-4 text-label">
      <div role="rowheader" className="flex min-w-0 items-center gap-2">
        <span className="truncate font-semibold">{label}</span>
        {count !== undefined && (
          <span className="text-caption font-normal text-faint-foreground tabular-nums">{count}</span>
        )}
      </div>
      {actions && (
        <div role="gridcell" className="ml-auto flex items-center">
          {actions}
        </div>
      )}
    </div>
  </div>
)

interface SkeletonRowsProps<Row> {
  columns: readonly CollectionColumn<Row>[]
  hasSelection: boolean
}

/**
 * Hidden from assistive technology, which gets `aria-busy` on the grid instead. The cells use the
 * real columns' classes, and the first one imitates an icon with a name.
 */
const SkeletonRows = <Row,>({ columns, hasSelection }: SkeletonRowsProps<Row>) =>
  Array.from({ length: SKELETON_ROWS }, (_, row) => (
    <div key={row} aria-hidden className={cn(rowGrid, 'h-9')}>
      {hasSelection && <div className={onlyWide} />}
      {columns.map((column, index) => (
        <div key={column.key} className={cellClass(column, index === 0)}>
          {index === 0 ? (
            <div className="flex items-center gap-2">
              <Skeleton className="size-5 flex-none rounded-full" />
              <Skeleton className="h-2.5 w-40" />
            </div>
          ) : (
            <Skeleton className="inline-block h-2.5 w-14 align-middle" />
          )}
        </div>
      ))}
    </div>
  ))
