import { toggled } from '../lib/toggled.ts'
import { createWorkspaceStore } from '../platform/workspace-store.ts'

export type SortDirection = 'asc' | 'desc'
/** The selected values of each filter. */
type FilterLists = Record<string, string[]>

interface KeptView<Field extends string, Filters extends FilterLists> {
  sortField: Field
  sortDirection: SortDirection
  hiddenColumns: string[]
  filters: Filters
}

interface ViewActions<Field extends string, Filters extends FilterLists> {
  setSearch: (search: string) => void
  /** Reverses the direction if the field is already selected, otherwise sorts by it. */
  toggleSort: (field: Field) => void
  /** Keeps the direction if the field is already selected. */
  setSortField: (field: Field) => void
  setSortDirection: (direction: SortDirection) => void
  toggleColumn: (key: string) => void
  toggleFilter: (key: keyof Filters, value: string) => void
  clearFilters: () => void
}

export type CollectionView<Field extends string, Filters extends FilterLists> = KeptView<Field, Filters> &
  ViewActions<Field, Filters> & {
    /** The current search text. It is not persisted. */
    search: string
  }

export interface CollectionViewOptions<
  Field extends string,
  Filters extends FilterLists,
  Extra extends object,
  Actions extends object,
> {
  /** The storage key, without the workspace's suffix. */
  name: string
  defaultSortField: NoInfer<Field>
  /** The initial direction for each field. */
  sortDefaultDirection: Record<Field, SortDirection>
  defaultHiddenColumns: string[]
  emptyFilters: Filters
  /** Additional fields, persisted like the others. */
  extraState?: Extra
  extraActions?: (
    set: (change: Partial<CollectionView<Field, Filters> & Extra>) => void,
    get: () => CollectionView<Field, Filters> & Extra,
  ) => Actions
  /** Additional changes when a filter is toggled. Receives the state before the change. */
  onToggleFilter?: (before: CollectionView<Field, Filters> & Extra) => Partial<CollectionView<Field, Filters> & Extra>
  version?: number
  migrate?: (kept: unknown, version: number) => unknown
}

/** View settings of one kind of list, persisted for each workspace. */
export function createCollectionViewStore<
  Field extends string,
  Filters extends FilterLists,
  Extra extends object = object,
  Actions extends object = object,
>(options: CollectionViewOptions<Field, Filters, Extra, Actions>) {
  type View = CollectionView<Field, Filters> & Extra
  type Kept = KeptView<Field, Filters> & Extra
  const { emptyFilters, sortDefaultDirection, defaultSortField } = options
  const sortedBy = (sortField: Field) => ({ sortField, sortDirection: sortDefaultDirection[sortField] })
  const defaults: Kept = {
    ...sortedBy(defaultSortField),
    hiddenColumns: options.defaultHiddenColumns,
    filters: emptyFilters,
    ...(options.extraState as Extra),
  }
  const keptFields = Object.keys(defaults) as (keyof Kept)[]

  return createWorkspaceStore<View & Actions, Partial<Kept>>(
    (set, get) => {
      const change = set as (next: Partial<View> | ((held: View) => Partial<View>)) => void
      const changeBy = (next: (held: View) => Partial<CollectionView<Field, Filters>>) =>
        change(next as (held: View) => Partial<View>)
      const actions: ViewActions<Field, Filters> = {
        setSearch: (search) => changeBy(() => ({ search })),
        toggleSort: (field) =>
          changeBy(({ sortField, sortDirection }) =>
            field === sortField ? { sortDirection: sortDirection === 'asc' ? 'desc' : 'asc' } : sortedBy(field),
          ),
        setSortField: (field) => changeBy(({ sortField }) => (field === sortField ? {} : sortedBy(field))),
        setSortDirection: (sortDirection) => changeBy(() => ({ sortDirection })),
        toggleColumn: (key) => changeBy(({ hiddenColumns }) => ({ hiddenColumns: toggled(hiddenColumns, key) })),
        toggleFilter: (key, value) =>
          changeBy((held) => ({
            ...options.onToggleFilter?.(held),
            filters: { ...held.filters, [key]: toggled(held.filters[key] ?? [], value) },
          })),
        clearFilters: () => changeBy(() => ({ filters: emptyFilters })),
      }
      return {
        ...defaults,
        search: '',
        ...actions,
        ...options.extraActions?.(change, get),
      } as View & Actions
    },
    {
      name: options.name,
      partialize: (view) => Object.fromEntries(keptFields.map((field) => [field, view[field]])) as Kept,
      ...(options.version !== undefined && { version: options.version }),
      ...(options.migrate && { migrate: options.migrate as (kept: unknown, version: number) => Partial<Kept> }),
      // Filters that a newer version has added start empty.
      merge: (kept, initial) => ({ ...initial, ...kept, filters: { ...emptyFilters, ...kept.filters } }),
    },
  )
}
