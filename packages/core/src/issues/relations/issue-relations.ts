import type { Issue, IssueBlockerRef } from '../../types/issue.ts'

export interface IssueRelations<Duplicate> {
  /** Unfinished ones, like those that it blocks. */
  blockedBy: IssueBlockerRef[]
  blocking: IssueBlockerRef[]
  duplicates: readonly Duplicate[]
  /** Unfinished blockers that the reader can't see. */
  restricted: number
  /** Blockers that have ended, of `total`. */
  finished: number
  total: number
  empty: boolean
}

const noDuplicates: never[] = []
const isOpen = ({ closed }: IssueBlockerRef) => !closed

/** What an issue has to do with others. */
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
