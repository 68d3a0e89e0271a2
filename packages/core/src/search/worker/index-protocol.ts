import type { SearchIndexChanges, SearchIndexManifest, SearchIndexSnapshotPage } from '../../api/endpoints/search.ts'
import type { IndexOwner } from '../engine/index-databases.ts'
import type { IndexSearchParams } from '../engine/search-records.ts'

/** Messages between pages and the worker with the search index. */

/** The user and workspace that a page shows. The index is kept if the workspace's slug changes. */
export interface IndexTarget extends IndexOwner {
  workspaceSlug: string
}

export type IndexSearchKind = 'issues' | 'projects'
/** Results by kind, or null if the index can't answer. */
export type IndexSearchResult = Partial<Record<IndexSearchKind, readonly unknown[]>> | null

/** Requests that the worker delegates to a page, because it has no session. */
export interface IndexFetches {
  manifest: { params: object; data: SearchIndexManifest }
  snapshot: { params: { afterNumber: number; limit: number }; data: SearchIndexSnapshotPage }
  changes: { params: { cursor: string; limit: number }; data: SearchIndexChanges }
}
export type IndexFetchOp = keyof IndexFetches
interface IndexFetchParams {
  afterNumber?: number
  cursor?: string
  limit?: number
}

export type PageMessage =
  | { type: 'attach'; target: IndexTarget }
  | { type: 'detach' | 'close' | 'poke' | 'ping' }
  | { type: 'search'; id: number; kind: IndexSearchKind; params: IndexSearchParams }
  | { type: 'fetch-result'; id: number; ok: true; data: unknown }
  | { type: 'fetch-result'; id: number; ok: false; status?: number; message: string }
  | { type: 'wipe'; id: number }
  | { type: 'forget'; workspaceId: string }
  | { type: 'prune'; userId: string; workspaceIds: readonly string[] }

export type WorkerMessage =
  | { type: 'hello' }
  | { type: 'serving'; key: string; serving: boolean }
  | { type: 'search-result'; id: number; result: IndexSearchResult }
  | { type: 'wiped'; id: number }
  | { type: 'fetch'; id: number; op: IndexFetchOp; workspaceSlug: string; params: IndexFetchParams }

/** Thrown if a request that the worker delegated to a page has failed. */
export class IndexFetchError extends Error {
  override readonly name = 'IndexFetchError'
  /** The HTTP status, if there was a response. */
  readonly status: number | undefined
  constructor(message: string, status?: number) {
    super(message)
    this.status = status
  }
}
