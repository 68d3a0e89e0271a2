import type { QueryClient } from '@tanstack/react-query'
import type { Issue } from '../../types/issue.ts'
import { IssueEntryIndex, type IssueEntry } from './issue-entry-index.ts'
import { settleLandedRead } from './landed-reads.ts'

const indexes = new WeakMap<QueryClient, IssueEntryIndex>()

export function issueEntryIndex(client: QueryClient): IssueEntryIndex {
  const known = indexes.get(client)
  if (known) return known
  const made = new IssueEntryIndex(client, (entry, previous) => settleLandedRead(client, entry, previous))
  indexes.set(client, made)
  return made
}

/**
 * The copies of an issue in an entry. Only a flat window can have several, if rows moved between the requests for its
 * pages.
 */
export const copiesIn = ({ query, shape }: IssueEntry, issueId: string): Issue[] =>
  shape.copies(query.state.data).filter(({ id }) => id === issueId)
