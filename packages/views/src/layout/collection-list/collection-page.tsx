import { useFailureText } from '@quorvel/core/api/use-failure-text.ts'
import type { CollectionView } from '@quorvel/core/collections/create-collection-view-store.ts'
import type { UseQueryResult } from '@tanstack/react-query'
import type { LucideIcon } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useTopAfterChange } from '../../windowing/use-top-after-change.ts'
import { CollectionDisplayMenu } from './collection-display-menu.tsx'
import { countActiveFilterDimensions } from './collection-filter-menu.tsx'
import { CollectionResetButton } from './collection-header-buttons.tsx'
import { CollectionList, type CollectionListProps } from './collection-list.tsx'
import {
  CollectionPageHeader,
  CollectionScopeItems,
  type CollectionScopeItemsProps,
} from './collection-page-header.tsx'
import { CollectionNoMatches, LoadFailed, type CollectionNoMatchesProps } from './collection-page-state.tsx'
import { CollectionSearch } from './collection-search.tsx'
import { viewSort, type SortedView } from './view-sort.ts'

type PageView<Field extends string> = SortedView<Field> &
  Pick<
    CollectionView<Field, Record<string, string[]>>,
    'filters' | 'clearFilters' | 'search' | 'setSearch' | 'hiddenColumns' | 'toggleColumn'
  >

/** What hides rows of the current scope. */
interface Narrowing {
  hasFilters: boolean
  /** The search text without surrounding spaces. */
  search: string
}

interface CollectionPageProps<Row, Scope extends string, Field extends string> {
  icon: LucideIcon
  /** The scopes in the title's menu. The selected one names the page. */
  scopes: CollectionScopeItemsProps<Scope>
  /** The view settings, from a store that `createCollectionViewStore` has made. */
  view: PageView<Field>
  filterMenu: ReactNode
  /** Accessible name of the search field. Without it, the page has no search. */
  searchLabel?: string
  /** Replaces the standard display menu, which sets the order and the columns. */
  displayMenu?: ReactNode
  createButton: ReactNode
  query: Pick<UseQueryResult, 'isPending' | 'isLoadingError' | 'error' | 'refetch'>
  /** The texts if the list can't be loaded. Without a title, the error's text is the title. */
  failure: { title?: string; defaultText?: string; retryLabel: string }
  /** A line above the rows. */
  notice?: ReactNode
  /** Replaces the list while there is nothing to list yet. */
  intro: ReactNode
  list: ListProps<Row>
  /** Replaces the list, except while filters or the search match no row. */
  board?: ReactNode
  noMatches: (narrowing: Narrowing) => Pick<CollectionNoMatchesProps, 'title' | 'description'>
  /** Shows the actions for the selected rows. Without it, rows can't be selected. */
  batchToolbar?: (selected: readonly Row[], onClear: () => void) => ReactNode
  /** Dialogs of the page. */
  children?: ReactNode
}

type ListProps<Row> = Pick<
  CollectionListProps<Row>,
  'columns' | 'getRowId' | 'getRowHref' | 'rowMenu' | 'scrollKey' | 'loading'
> & {
  rows: readonly Row[]
  getRowTitle: (row: Row) => string
}

/**
 * The page of a list with filters: header, rows, and what replaces the rows while there are none. Pages differ in what
 * they pass for each place.
 */
export function CollectionPage<Row, Scope extends string, Field extends string>({
  icon,
  scopes,
  view,
  filterMenu,
  searchLabel,
  displayMenu,
  createButton,
  query,
  failure,
  notice,
  intro,
  list,
  board,
  noMatches,
  batchToolbar,
  children,
}: CollectionPageProps<Row, Scope, Field>) {
  const failureText = useFailureText()
  const [selectedIds, setSelectedIds] = useState<Set<string>>(() => new Set())
  const title = scopes.options.find(({ value }) => value === scopes.value)?.label ?? ''
  const hasFilters = countActiveFilterDimensions(view.filters) > 0
  const search = view.search.trim()
  const sort = viewSort(view)
  const lists = useTopAfterChange(scopes.value, view.filters, search, sort.field, sort.direction)
  const reset = () => {
    view.clearFilters()
    view.setSearch('')
  }

  const content = () => {
    if (query.isLoadingError) {
      const text = failureText(query.error, failure.defaultText ?? String(query.error))
      return (
        <LoadFailed
          className="flex-1"
          title={failure.title ?? text}
          description={failure.title && text}
          retryLabel={failure.retryLabel}
          onRetry={() => void query.refetch()}
        />
      )
    }
    if (intro) return intro
    const empty = (
      <CollectionNoMatches
        {...noMatches({ hasFilters, search })}
        hasFilters={hasFilters}
        hasSearch={search !== ''}
        onReset={reset}
      />
    )
    if (board)
      return query.isPending || list.rows.length > 0 ? (
        board
      ) : (
        <div className="grid flex-1 place-items-center">{empty}</div>
      )
    return (
      <CollectionList
        label={title}
        hiddenColumns={view.hiddenColumns}
        loading={query.isPending}
        sort={sort}
        selection={batchToolbar && { selectedIds, onChange: setSelectedIds, getLabel: list.getRowTitle }}
        empty={empty}
        {...list}
      />
    )
  }

  const selected = board ? [] : list.rows.filter((row) => selectedIds.has(list.getRowId(row)))
  return (
    <div ref={lists} className="relative flex h-full flex-col">
      <CollectionPageHeader
        icon={icon}
        title={title}
        menu={<CollectionScopeItems {...scopes} />}
        tools={
          <>
            {filterMenu}
            {searchLabel && <CollectionSearch label={searchLabel} value={view.search} onChange={view.setSearch} />}
            {(hasFilters || search) && <CollectionResetButton onClick={reset} />}
          </>
        }
        actions={
          <>
            {displayMenu ?? (
              <CollectionDisplayMenu
                columns={list.columns}
                hiddenColumns={view.hiddenColumns}
                onToggleColumn={view.toggleColumn}
                sort={sort}
              />
            )}
            {createButton}
          </>
        }
      />
      {!query.isLoadingError && notice}
      {content()}
      {batchToolbar?.(selected, () => setSelectedIds(new Set()))}
      {children}
    </div>
  )
}
