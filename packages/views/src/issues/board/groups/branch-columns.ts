import type { BranchPagination } from '@quorvel/core/issues/surface/branch-pagination.ts'
import type { IssueTableGroupDescriptor } from '@quorvel/core/types/issue-table.ts'
import { type BoardGroup, isProjectGroup } from '../../grouping/board-group.ts'
import { propertyGroupId } from '../../grouping/group-ids.ts'
import { groupOf, type GroupNames } from '../../grouping/group-of.ts'
import { withNoProjectColumn } from '../../grouping/one-group.ts'

/** Returns the columns for the people or projects that the server has counted, in the server's order. */
export function branchColumns(
  descriptors: readonly IssueTableGroupDescriptor[],
  grouping: 'assignee' | 'project',
  names: GroupNames,
): readonly BoardGroup[] {
  const columns = descriptors.flatMap((descriptor) => {
    const group = descriptor.value.kind === grouping && groupOf(descriptor, names)
    // Assignees that can't be chosen any more keep a separate column without a name.
    return group ? [{ ...group, id: descriptor.key }] : []
  })
  return grouping === 'project'
    ? withNoProjectColumn(columns.filter(isProjectGroup), names.projectMap, names.labels)
    : columns
}

/** Returns the column's id. Values that aren't an option of the property belong to the column "no value". */
function columnIdOf({ key, value }: IssueTableGroupDescriptor, optionIds: ReadonlySet<string> | undefined): string {
  if (value.kind !== 'property') return key
  const { property_id: propertyId, value_state: state, value: option } = value
  const isOption = state === 'value' && typeof option === 'string' && optionIds?.has(option) !== false
  return propertyGroupId(propertyId, isOption ? option : null)
}

/** Returns the pagination for each column. A column can combine several groups of the server. */
export function branchPages(
  descriptors: readonly IssueTableGroupDescriptor[],
  pagination: ReadonlyMap<string, BranchPagination>,
  optionIds?: ReadonlySet<string>,
): ReadonlyMap<string, BranchPagination> {
  const pages = new Map<string, BranchPagination[]>()
  for (const descriptor of descriptors) {
    const page = pagination.get(descriptor.key)
    const id = columnIdOf(descriptor, optionIds)
    if (page) pages.set(id, [...(pages.get(id) ?? []), page])
  }
  return new Map(
    [...pages].map(([id, [first, ...others]]) => [id, others.length ? merge([first!, ...others]) : first!]),
  )
}

const merge = (pages: readonly BranchPagination[]): BranchPagination => ({
  total: pages.reduce((sum, { total }) => sum + total, 0),
  loaded: pages.reduce((sum, { loaded }) => sum + loaded, 0),
  hasMore: pages.some(({ hasMore }) => hasMore),
  isLoading: pages.some(({ isLoading }) => isLoading),
  isFetching: pages.some(({ isFetching }) => isFetching),
  isError: pages.some(({ isError }) => isError),
  loadMore() {
    for (const { hasMore, loadMore } of pages) if (hasMore) loadMore()
  },
  retry() {
    for (const { isError, retry } of pages) if (isError) retry()
  },
})
