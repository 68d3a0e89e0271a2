import type { IssueTableQuery } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import type { Branch, SortedRows } from './fold-branch.ts'

export interface ReadBranch extends SortedRows {
  branch: Branch
  /** Its first page is about to be read again. */
  isWaiting: boolean
  /** What it showed last beside its own rows. */
  arrivals: readonly Issue[]
}

const none: readonly Issue[] = []

/**
 * An issue that a change has taken out of one branch shows in the one where it now belongs, until the server lists it there. Otherwise it
 * would be nowhere while the change is on its way.
 */
export function arrivalsOf(branches: readonly ReadBranch[]): (branch: ReadBranch) => readonly Issue[] {
  const moved = new Map<string, Issue>()
  // The branch that it came from can be read again before the one that it goes to.
  for (const { isWaiting, arrivals } of branches)
    if (isWaiting) for (const issue of arrivals) moved.set(issue.id, issue)
  for (const { strays } of branches) for (const issue of strays) moved.set(issue.id, issue)
  if (moved.size === 0) return () => none
  for (const { own } of branches) for (const { id } of own) moved.delete(id)
  const left = [...moved.values()]
  return ({ branch }) => left.filter(branch.belongs)
}

/** By hand-made order an issue goes to its place. For any other order only the server knows it, and the top is where people look. */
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
