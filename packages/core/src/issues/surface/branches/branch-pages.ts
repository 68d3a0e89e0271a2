import { QueryObserver, type QueryClient } from '@tanstack/react-query'
import { hashQueryKey } from '../../../cache/hash-query-key.ts'
import { PACE_MS } from '../../../cache/rereads.ts'
import type { IssueTableGroup, IssueTableQuery, IssueTableRowsPage } from '../../../types/issue-table.ts'
import { issueDetailOptions } from '../../refs/issue-detail.ts'
import { issueTableRowPageOptions } from '../table-options.ts'
import type { Cursor } from './cursor-state.ts'
import { NOT_ASKED, type Branch, type PageState } from './fold-branch.ts'

const ROWS_PER_PAGE = 50
/**
 * The maximum number of pages to refetch after changes by others. The rest is loaded again when somebody scrolls there.
 */
export const PAGES_READ_AGAIN = 100
/**
 * During continuous changes, long branches are refetched less often than short ones, so that both cause the same load.
 */
const PAGES_A_SECOND = 8

export interface BranchPlan {
  ws: string
  /** Pass a new `sort` object to sort the rows again, even by the same field. */
  query: IssueTableQuery
  group: IssueTableGroup
  branches: readonly Branch[]
  /** If false, a branch sends no request until its rows are needed. */
  startsAtOnce: boolean
  /** Whether each branch is one level in the tree of sub-issues. */
  hierarchy?: boolean
  rowsPerPage?: number
}

function paceOf(pageCount: number): number {
  return Math.max(PACE_MS, (Math.min(pageCount, PAGES_READ_AGAIN) / PAGES_A_SECOND) * 1000)
}

/** The cache options of one page of a branch. */
export function branchPageOptions(
  { ws, query, group, hierarchy = false, rowsPerPage = ROWS_PER_PAGE }: BranchPlan,
  { key, groupKey = key, parentId = null }: Branch,
  cursor: Cursor,
) {
  return issueTableRowPageOptions(ws, {
    query,
    group,
    group_key: groupKey,
    hierarchy: { enabled: hierarchy },
    parent_id: parentId,
    page: { limit: rowsPerPage, cursor },
  })
}

/** The cache entries of a plan's pages, by branch key and cursor. */
export class BranchPages {
  readonly #client: QueryClient
  readonly #onChange: () => void
  #plan: BranchPlan | null = null
  #branches: ReadonlyMap<string, Branch> = new Map()
  /** Functions that stop observing a page, by the hash of its cache key. */
  readonly #observers = new Map<string, () => void>()
  /** The hashes by branch and cursor, cached because every page is checked several times whenever one changes. */
  #hashes = new Map<string, Map<Cursor, string>>()

  constructor(client: QueryClient, onChange: () => void) {
    this.#client = client
    this.#onChange = onChange
  }

  follow(plan: BranchPlan | null, isNewQuery: boolean): void {
    this.#plan = plan
    this.#branches = new Map(plan?.branches.map((branch) => [branch.key, branch]))
    if (isNewQuery) this.#hashes = new Map()
  }

  stateOf(key: string, cursor: Cursor): PageState {
    const query = this.#client.getQueryCache().get<IssueTableRowsPage>(this.#hashOf(key, cursor))
    return query?.state ?? NOT_ASKED
  }

  /** The cursors of all pages that are cached without a gap, starting with the first one. */
  cachedCursors(key: string): readonly Cursor[] {
    const cursors: Cursor[] = [null]
    for (const cursor of cursors) {
      const next = this.stateOf(key, cursor).data?.next_cursor
      if (next && !cursors.includes(next) && this.stateOf(key, next).data) cursors.push(next)
    }
    return cursors
  }

  /** Returns the cached page if it isn't stale. Pass a plan to load a page for it before it is followed. */
  read(key: string, cursor: Cursor, plan = this.#plan!): Promise<IssueTableRowsPage> {
    return this.#client.fetchQuery(branchPageOptions(plan, this.#branches.get(key)!, cursor))
  }

  retry(key: string, cursor: Cursor): void {
    this.#client
      .getQueryCache()
      .get(this.#hashOf(key, cursor))
      ?.fetch()
      .catch(() => {}) // the entry stores its error
  }

  /** Observes the wanted pages and single issues, which keeps them in the cache and fetches missing ones. */
  observe(cursorsOf: (key: string) => readonly Cursor[], issueIds: Iterable<string>): void {
    const wanted = new Set<string>()
    for (const id of issueIds) {
      const options = issueDetailOptions(this.#plan!.ws, id)
      const hash = hashQueryKey(options.queryKey)
      wanted.add(hash)
      if (!this.#observers.has(hash))
        this.#observers.set(hash, new QueryObserver(this.#client, options).subscribe(this.#onChange))
    }
    for (const { key } of this.#plan?.branches ?? [])
      for (const cursor of cursorsOf(key)) {
        const hash = this.#hashOf(key, cursor)
        wanted.add(hash)
        if (this.#observers.has(hash)) continue
        const observer = new QueryObserver<IssueTableRowsPage>(this.#client, {
          ...this.#optionsOf(key, cursor),
          // Only first pages are refetched directly. The following ones depend on the cursors in their responses.
          ...(cursor === null
            ? { meta: { waitsForSight: true, rereadEvery: () => paceOf(cursorsOf(key).length) } }
            : { enabled: ({ state }) => state.data === undefined }),
        })
        this.#observers.set(hash, observer.subscribe(this.#onChange))
      }
    for (const [hash, stop] of this.#observers)
      if (!wanted.has(hash)) {
        stop()
        this.#observers.delete(hash)
      }
  }

  stopObserving(): void {
    for (const stop of this.#observers.values()) stop()
    this.#observers.clear()
  }

  /** Removes a page from the cache, unless something else observes it. */
  remove(key: string, cursor: Cursor): void {
    const cache = this.#client.getQueryCache()
    const page = cache.get(this.#hashOf(key, cursor))
    if (page?.getObserversCount() === 0) cache.remove(page)
    this.#hashes.get(key)?.delete(cursor)
  }

  #optionsOf(key: string, cursor: Cursor) {
    return branchPageOptions(this.#plan!, this.#branches.get(key)!, cursor)
  }

  #hashOf(key: string, cursor: Cursor): string {
    const known = this.#hashes.get(key) ?? new Map<Cursor, string>()
    const hash = known.get(cursor) ?? hashQueryKey(this.#optionsOf(key, cursor).queryKey)
    this.#hashes.set(key, known.set(cursor, hash))
    return hash
  }
}
