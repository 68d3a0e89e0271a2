import type { Issue, IssueBlockerRef } from '../../types/issue.ts'

export interface IssueRelations<Duplicate> {
  /** Only unfinished issues, both here and in `blocking`. */
  blockedBy: IssueBlockerRef[]
  blocking: IssueBlockerRef[]
  duplicates: readonly Duplicate[]
  /** The number of unfinished blockers that the user can't access. */
  restricted: number
  /** The number of finished blockers, out of `total`. */
  finished: number
  total: number
  empty: boolean
}

const noDuplicates: never[] = []
const isOpen = ({ closed }: IssueBlockerRef) => !closed

/** An issue's relations to other issues. */
export function issueRelations<Duplicate>(
  { blocked_by = [], blocking = [], blocked_count = 0 }: Pick<Issue, 'blocked_by' | 'blocking' | 'blocked_count'>,
  duplicates: readonly Duplicate[] = noDuplicates,
): IssueRelations<Duplicate> {
  const [blockedBy, blocked] = [blocked_by.filter(isOpen), blocking.filter(isOpen)]
  const restricted = Math.max(0, blocked_count - blockedBy.length)
  return {
    blockedBy,
    blocking: blocked,
    duplicates,
    restricted,
    finished: blocked_by.length - blockedBy.length,
    total: blocked_by.length + restricted,
    empty: blockedBy.length + blocked.length + duplicates.length + restricted === 0,
  }
}
