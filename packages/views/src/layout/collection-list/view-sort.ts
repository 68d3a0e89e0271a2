import type { CollectionView } from '@quorvel/core/collections/create-collection-view-store.ts'
import type { CollectionSort } from './collection-types.ts'

export type SortedView<Field extends string> = Pick<
  CollectionView<Field, Record<string, string[]>>,
  'sortField' | 'sortDirection' | 'toggleSort' | 'setSortField' | 'setSortDirection'
>

/**
 * Returns the sorting of a list whose view settings are in a store. Each column's `sortKey` must be a sort field of
 * that store.
 */
export const viewSort = <Field extends string>(view: SortedView<Field>): CollectionSort => ({
  field: view.sortField,
  direction: view.sortDirection,
  onToggle: (field) => view.toggleSort(field as Field),
  onFieldChange: (field) => view.setSortField(field as Field),
  onDirectionChange: view.setSortDirection,
})
