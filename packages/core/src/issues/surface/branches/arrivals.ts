import type { IssueTableQuery } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import type { Branch, SortedRows } from './fold-branch.ts'

export interface ReadBranch extends SortedRows {
  branch: Branch
  /** Its first page is about to be refetched. */
  isWaiting: boolean
  /** The additional issues that it showed last. */
  arrivals: readonly Issue[]
}

const none: readonly Issue[] = []

/**
 * After an optimistic change moves an issue to another branch, it is shown there until the server's response includes
 * it. Otherwise it would disappear from both in the meantime.
 */
export function arrivalsOf(branches: readonly ReadBranch[]): (branch: ReadBranch) => readonly Issue[] {
  const moved = new Map<string, Issue>()
  // The old branch may be refetched before the new one.
  for (const { isWaiting, arrivals } of branches)
    if (isWaiting) for (const issue of arrivals) moved.set(issue.id, issue)
  for (const { strays } of branches) for (const issue of strays) moved.set(issue.id, issue)
  if (moved.size === 0) return () => none
  for (const { own } of branches) for (const { id } of own) moved.delete(id)
  const left = [...moved.values()]
  return ({ branch }) => left.filter(branch.belongs)
}

/**
 * With manual order, an issue is inserted at its position. With any other order only the server knows the position, so
 * it is shown at the top.
 */
export function withArrivals(
  own: readonly Issue[],
  arrivals: readonly Issue[],
  { field, direction }: IssueTableQuery['sort'],
): readonly Issue[] {
  if (arrivals.length === 0) return own
  if (field !== 'position') return [...arrivals, ...own]
  const turn = direction === 'asc' ? 1 : -1
  return [...own, ...arrivals].toSorted((one, other) => (one.position - other.position) * turn)
}
