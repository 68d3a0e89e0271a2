import type { SearchIndexChanges, SearchIndexManifest, SearchIndexSnapshotPage } from '../../api/endpoints/search.ts'
import type { IndexOwner } from '../engine/index-databases.ts'
import type { IndexSearchParams } from '../engine/search-records.ts'

/** The messages between pages and the worker that holds the search index. */

/** What a page shows. A workspace that gets another slug keeps its copy. */
export interface IndexTarget extends IndexOwner {
  workspaceSlug: string
}

export type IndexSearchKind = 'issues' | 'projects'
/** Rows under the name of their kind, or null when the copy can't answer. */
export type IndexSearchResult = Partial<Record<IndexSearchKind, readonly unknown[]>> | null

/** The worker has no session, so it sends each read of the server to a page. */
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

/** A page that answered a read with a failure. */
export class IndexFetchError extends Error {
  override readonly name = 'IndexFetchError'
  /** The HTTP status, when the server had answered. */
  readonly status: number | undefined
  constructor(message: string, status?: number) {
    super(message)
    this.status = status
  }
}
