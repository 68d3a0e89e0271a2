import type { QueryClient } from '@tanstack/react-query'
import type { IssuePatch } from './issue-change.ts'

/** Lays a part of an issue (its labels, metadata or properties) over every copy that is older than `orderRevision`. */
export function patchIssueSnapshot(
  _cache: QueryClient,
  _ws: string,
  _id: string,
  _patch: IssuePatch,
  _orderRevision?: number,
): void {
  throw new Error('Not built yet')
}
