import type { QueryClient, QueryKey } from '@tanstack/react-query'
import type { InboxItem } from '../../types/inbox.ts'
import type { IssueTableRowsPage } from '../../types/issue-table.ts'
import type { Issue } from '../../types/issue.ts'
import type { BucketedIssueList } from './buckets.ts'
import type { FlatData, SidebarList } from './issue-entries.ts'
import type { ChangedDims } from './list-membership.ts'

/** Fields that it carries are written, also as null; all others stay. */
export type IssuePatch = Partial<Issue>

export type Snapshot<T> = [QueryKey, T]

/** What one change overwrote, and what only the server can make exact. */
export interface IssueChangeResult {
  prevLists: Snapshot<BucketedIssueList>[]
  prevFlatLists: Snapshot<FlatData>[]
  prevTableRows: Snapshot<IssueTableRowsPage>[]
  prevSidebarLists: Snapshot<SidebarList>[]
  prevDetail?: Issue
  prevInboxList?: InboxItem[]
  prevArchivedInboxCaches?: Snapshot<unknown>[]
  /** To be refreshed once the write is settled, with `invalidateStaleListKeys`. */
  staleKeys: QueryKey[]
  /** The issue as it was known before. */
  prevIssue?: Issue
}

export interface IssueChangeOptions {
  changed: ChangedDims
  /** The freshest copy from before the change. */
  baseIssue?: Issue
  /** A cached copy that fails this is newer than the change, and is left alone. */
  acceptCurrent?: (copy: Issue) => boolean
}

/** Lays one change of an issue over every cached copy, and finds out which lists it enters or leaves. */
export function applyIssueChange(
  _cache: QueryClient,
  _ws: string,
  _id: string,
  _patch: IssuePatch,
  _options: IssueChangeOptions,
): IssueChangeResult {
  throw new Error('Not built yet')
}

/** Takes one failed change back, and nobody else's. For several, roll back the last one first. */
export function rollbackIssueChange(_cache: QueryClient, _ws: string, _id: string, _result: IssueChangeResult): void {
  throw new Error('Not built yet')
}
