import { CancelledError, QueryObserver, replaceEqualDeep, type QueryClient } from '@tanstack/react-query'
import { shallow } from 'zustand/shallow'
import { hashQueryKey } from '../../../cache/hash-query-key.ts'
import { PACE_MS } from '../../../cache/rereads.ts'
import { isSameSet } from '../../../lib/is-same-set.ts'
import { onceAFrame } from '../../../lib/once-a-frame.ts'
import type { IssueTableGroup, IssueTableQuery, IssueTableRowsPage } from '../../../types/issue-table.ts'
import type { Issue } from '../../../types/issue.ts'
import { issueWriteMutationKey } from '../../keys.ts'
import { issueTableRowPageOptions } from '../table-options.ts'
import { arrivalsOf, withArrivals, type ReadBranch } from './arrivals.ts'
import { HEAD_ALONE, rebaseCursorState, withCursors, type BranchCursorState, type Cursor } from './cursor-state.ts'
import {
  isLinked,
  isSameList,
  NOT_ASKED,
  sortRows,
  type Branch,
  type BranchRows,
  type PageState,
  type SortedPages,
} from './fold-branch.ts'

const ROWS_PER_PAGE = 50
/**
 * The maximum number of pages to refetch after changes by others. The rest is loaded again when somebody scrolls there.
 */
const PAGES_READ_AGAIN = 100
/**
 * During continuous changes, long branches are refetched less often than short ones, so that both cause the same load.
 */
const PAGES_A_SECOND = 8

export interface BranchPlan {
  ws: string
  query: IssueTableQuery
  group: IssueTableGroup
  branches: readonly Branch[]
  /** If false, a branch sends no request until its rows are needed. */
  startsAtOnce: boolean
  /** Whether each branch is one level in the tree of sub-issues. */
  hierarchy?: boolean
  /** Keeps the scroll position after the user's own changes too. For views whose rows are edited in place. */
  staysInPlace?: boolean
  rowsPerPage?: number
}

interface ShownBranch extends ReadBranch {
  cursors: readonly Cursor[]
  pages: readonly (IssueTableRowsPage | undefined)[]
  sorted: SortedPages
  shown: BranchRows
}

export type BranchSnapshot = ReadonlyMap<string, BranchRows>

const nothing: BranchSnapshot = new Map()

/**
 * Loads the branches of a page of issues, each as a chain of pages. Hundreds of events and responses can arrive within
 * one frame, so results are computed once for all of them, and only for branches that have changed. When a branch's
 * first page is refetched, the cursors of the following pages become invalid. After a change in this window, the branch
 * is reset to its first page. After changes by others, as many pages as before are loaded, and the old ones stay
 * visible until then, so that the scroll position is kept.
 */
export class BranchReader {
  readonly #client: QueryClient
  #plan: BranchPlan | null = null
  #branches: ReadonlyMap<string, Branch> = new Map()
  #state: BranchCursorState = { identity: '', cursors: new Map() }
  #snapshot = nothing
  #shown = new Map<string, ShownBranch>()
  readonly #listeners = new Set<() => void>()
  readonly #soon = onceAFrame(() => this.#update())
  /** Functions that stop observing a page, by the hash of its cache key. */
  readonly #observers = new Map<string, () => void>()
  /** The hashes by branch and cursor, cached because every page is checked several times whenever one changes. */
  #hashes = new Map<string, Map<Cursor, string>>()
  /** The first page that each branch showed last. Used as a placeholder while a new query loads. */
  #lastHeads = new Map<string, IssueTableRowsPage>()
  /** Branches whose pages are all being refetched. */
  #rereads = new Map<string, symbol>()
  /** By branch: its first page when refetching the other pages failed. They aren't tried again until it changes. */
  #failedAfter = new Map<string, IssueTableRowsPage>()
  #issues = new Map<string, Issue>()
  /**
   * The branches at the start of the query. Branches that are added later load separately, and must not make the page
   * blank.
   */
  #first: ReadonlySet<string> = new Set()
  #hasOwnWrite = false
  #stopWatchingWrites = () => {}

  constructor(client: QueryClient) {
    this.#client = client
  }

  /** Switches to a new plan. Does nothing if the plan hasn't changed. */
  follow(plan: BranchPlan | null): void {
    if (plan === this.#plan) return
    if (plan?.ws !== this.#plan?.ws) {
      this.#lastHeads = new Map()
      this.#issues = new Map()
    }
    // Pages of a flat list can't be used as placeholders for a tree, or the other way round.
    if (plan?.hierarchy !== this.#plan?.hierarchy) this.#lastHeads = new Map()
    this.#plan = plan
    this.#branches = new Map(plan?.branches.map((branch) => [branch.key, branch]))
    if (plan) this.#rebase(plan)
    this.#update()
  }

  #rebase({ ws, query, group, branches, startsAtOnce, hierarchy = false }: BranchPlan): void {
    const identity = hashQueryKey([ws, query, group, hierarchy])
    const isNew = identity !== this.#state.identity
    // Branches that were visible before a filter change are reloaded without waiting for the view to request them.
    const started = branches.filter(({ key }) => startsAtOnce || (isNew && this.#lastHeads.has(key)))
    this.#state = rebaseCursorState(
      this.#state,
      identity,
      started.map(({ key }) => key),
    )
    if (!isNew) return
    this.#first = new Set(branches.map(({ key }) => key))
    this.#hashes = new Map()
    this.#rereads = new Map()
    this.#failedAfter = new Map()
    this.#issues = new Map([...this.#shown.values()].flatMap(({ shown }) => shown.rows.map((row) => [row.id, row])))
  }

  readonly getSnapshot = (): BranchSnapshot => this.#snapshot

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    if (this.#listeners.size === 1) this.#start()
    return () => {
      this.#listeners.delete(listener)
      if (this.#listeners.size === 0) this.#stop()
    }
  }

  #start(): void {
    this.#stopWatchingWrites = this.#client.getMutationCache().subscribe(({ type, mutation }) => {
      const key = mutation?.options.mutationKey
      if (type !== 'added' || !key || !this.#plan) return
      if (hashQueryKey(key) !== hashQueryKey(issueWriteMutationKey(this.#plan.ws))) return
      this.#hasOwnWrite = true
      this.#soon.ask()
    })
    this.#update()
  }

  #stop(): void {
    this.#soon.cancel()
    this.#stopWatchingWrites()
    this.#rereads.clear()
    for (const stop of this.#observers.values()) stop()
    this.#observers.clear()
  }

  /** Loads the next page of a branch, or its first one. */
  loadMore(key: string): void {
    const cursors = this.#cursorsOf(key)
    if (cursors.length === 0) this.#setCursors(key, HEAD_ALONE)
    else {
      const next = this.#snapshot.get(key)?.nextCursor ?? null
      if (next === null || cursors.includes(next)) return
      this.#setCursors(key, [...cursors, next])
    }
    this.#update()
  }

  /** Retries all pages of one branch. */
  retry(key: string): void {
    this.#failedAfter.delete(key)
    for (const cursor of this.#cursorsOf(key))
      this.#client
        .getQueryCache()
        .get(this.#hashOf(key, cursor))
        ?.fetch()
        .catch(() => {}) // the entry stores its error
    this.#soon.ask()
  }

  #cursorsOf(key: string): readonly Cursor[] {
    return this.#state.cursors.get(key) ?? []
  }

  #setCursors(key: string, cursors: readonly Cursor[]): void {
    this.#state = withCursors(this.#state, key, cursors)
  }

  #optionsOf(key: string, cursor: Cursor) {
    const { ws, query, group, hierarchy = false, rowsPerPage = ROWS_PER_PAGE } = this.#plan!
    const { groupKey = key, parentId = null } = this.#branches.get(key)!
    return issueTableRowPageOptions(ws, {
      query,
      group,
      group_key: groupKey,
      hierarchy: { enabled: hierarchy },
      parent_id: parentId,
      page: { limit: rowsPerPage, cursor },
    })
  }

  #hashOf(key: string, cursor: Cursor): string {
    const known = this.#hashes.get(key) ?? new Map<Cursor, string>()
    const hash = known.get(cursor) ?? hashQueryKey(this.#optionsOf(key, cursor).queryKey)
    this.#hashes.set(key, known.set(cursor, hash))
    return hash
  }

  #stateOf(key: string, cursor: Cursor): PageState {
    const query = this.#client.getQueryCache().get<IssueTableRowsPage>(this.#hashOf(key, cursor))
    return query?.state ?? NOT_ASKED
  }

  #update(): void {
    if (this.#listeners.size > 0) {
      this.#followHeads()
      this.#observe()
    }
    this.#draw()
  }

  /** Decides what happens to the following pages when a first page is refetched. */
  #followHeads(): void {
    if (!this.#plan) return
    const isWriting = this.#client.isMutating({ mutationKey: issueWriteMutationKey(this.#plan.ws) }) > 0
    let isReading = false
    for (const { key } of this.#plan.branches) {
      const cursors = this.#cursorsOf(key)
      if (cursors.length === 0) continue
      const [head, ...tails] = cursors.map((cursor) => this.#stateOf(key, cursor)) as [PageState, ...PageState[]]
      isReading ||= head.fetchStatus === 'fetching'
      if (tails.length === 0) continue
      const isWhole = isLinked(
        cursors,
        [head, ...tails].map(({ data }) => data),
      )
      // After the user's own change, only the first page is kept. Old pages as placeholders would hide the change.
      if (
        this.#hasOwnWrite &&
        !this.#plan.staysInPlace &&
        (head.fetchStatus === 'fetching' || !isWriting || !isWhole)
      ) {
        this.#rereads.delete(key)
        this.#setCursors(key, HEAD_ALONE)
        continue
      }
      // If the following pages don't continue the new first page, the old one stays visible. They are then refetched
      // even if the new one is already stale.
      const isSettled = head.data && head.fetchStatus === 'idle' && (!head.isInvalidated || !isWhole)
      if (!isSettled || this.#rereads.has(key) || this.#failedAfter.get(key) === head.data) continue
      const isStale = tails.some(
        ({ isInvalidated, status, fetchStatus }) => isInvalidated && status === 'success' && fetchStatus === 'idle',
      )
      if (isStale || !isWhole) void this.#readAgain(key, head.data!)
    }
    if (!isReading && !isWriting) this.#hasOwnWrite = false
  }

  async #readAgain(key: string, head: IssueTableRowsPage): Promise<void> {
    const own = Symbol(key)
    this.#rereads.set(key, own)
    const cursors: Cursor[] = [null]
    let page = head
    try {
      while (page.next_cursor && cursors.length < Math.min(this.#cursorsOf(key).length, PAGES_READ_AGAIN)) {
        cursors.push(page.next_cursor)
        page = await this.#client.fetchQuery(this.#optionsOf(key, page.next_cursor))
        if (this.#rereads.get(key) !== own) return
      }
      this.#replaceCursors(key, cursors)
    } catch (error) {
      // A change in this window cancels the refetch, and the first page is then fetched again.
      if (this.#rereads.get(key) === own && !(error instanceof CancelledError)) this.#failedAfter.set(key, head)
    }
    if (this.#rereads.get(key) === own) this.#rereads.delete(key)
    this.#soon.ask()
  }

  /**
   * Removes old pages from the cache, because no cursor leads to them any more. In a busy workspace there would be
   * thousands before they expire.
   */
  #replaceCursors(key: string, cursors: readonly Cursor[]): void {
    const cache = this.#client.getQueryCache()
    const old = this.#cursorsOf(key).filter((cursor) => !cursors.includes(cursor))
    this.#setCursors(key, cursors)
    this.#observe()
    for (const cursor of old) {
      const page = cache.get(this.#hashOf(key, cursor))
      if (page?.getObserversCount() === 0) cache.remove(page)
      this.#hashes.get(key)?.delete(cursor)
    }
  }

  #paceOf(key: string): number {
    const pages = Math.min(this.#cursorsOf(key).length, PAGES_READ_AGAIN)
    return Math.max(PACE_MS, (pages / PAGES_A_SECOND) * 1000)
  }

  /** Observes the wanted pages, which keeps them in the cache and fetches missing ones. */
  #observe(): void {
    const wanted = new Set<string>()
    for (const { key } of this.#plan?.branches ?? [])
      for (const cursor of this.#cursorsOf(key)) {
        const hash = this.#hashOf(key, cursor)
        wanted.add(hash)
        if (this.#observers.has(hash)) continue
        const observer = new QueryObserver<IssueTableRowsPage>(this.#client, {
          ...this.#optionsOf(key, cursor),
          // Only first pages are refetched directly. The following ones depend on the cursors in their responses.
          ...(cursor === null
            ? { meta: { waitsForSight: true, rereadEvery: () => this.#paceOf(key) } }
            : { enabled: ({ state }) => state.data === undefined }),
        })
        this.#observers.set(hash, observer.subscribe(this.#soon.ask))
      }
    for (const [hash, stop] of this.#observers)
      if (!wanted.has(hash)) {
        stop()
        this.#observers.delete(hash)
      }
  }

  #draw(): void {
    const branches = (this.#plan?.branches ?? []).map((branch) => this.#fold(branch))
    const arrivalsAt = arrivalsOf(branches)
    for (const read of branches) {
      const before = this.#shown.get(read.branch.key)
      read.arrivals = arrivalsAt(read)
      const rows = withArrivals(read.own, read.arrivals, this.#plan!.query.sort)
      // Keeps the identity of unchanged lists and branches, so that they don't rerender.
      read.shown.rows = before && isSameList(before.shown.rows, rows) ? before.shown.rows : rows
      if (before && isSameSet(before.shown.parents, read.parents)) read.shown.parents = before.shown.parents
      if (before && shallow(before.shown, read.shown)) read.shown = before.shown
    }
    this.#shown = new Map(branches.map((read) => [read.branch.key, read]))
    const isSame =
      branches.length === this.#snapshot.size &&
      branches.every(({ branch, shown }) => this.#snapshot.get(branch.key) === shown)
    if (isSame) return
    this.#snapshot = new Map(branches.map(({ branch, shown }) => [branch.key, shown]))
    for (const listener of this.#listeners) listener()
  }

  #fold(branch: Branch): ShownBranch {
    const { key, belongs } = branch
    const cursors = this.#cursorsOf(key)
    const before = this.#shown.get(key)
    const states = cursors.map((cursor) => this.#stateOf(key, cursor))
    const pages = states.map(({ data }, n) => {
      const next = cursors[n + 1]
      if (!data || next === undefined || data.next_cursor === next) return data
      // This page has been refetched but the next one hasn't. Showing both would leave a gap, so the previous data is
      // used.
      return before?.cursors[n + 1] === next ? (before.pages[n] ?? data) : data
    })

    const [head] = states
    if (head?.data) this.#lastHeads.set(key, head.data)
    const standIn = head?.status === 'pending' ? this.#lastHeads.get(key) : undefined
    const drawn = standIn ? [standIn] : pages
    const last = pages.findLast((page) => page !== undefined)
    const isPending = head?.status === 'pending' && !standIn
    const arrived = drawn.filter((page) => page !== undefined)
    const sorted = sortRows(arrived, belongs, this.#asBefore, before?.sorted)
    const { own, strays, parents } = sorted
    const shown: BranchRows = {
      rows: own,
      parents,
      total: drawn[0]?.total ?? 0,
      nextCursor: last?.next_cursor ?? null,
      isStarted: cursors.length > 0,
      isLoading: isPending || states.slice(1).some(({ status }) => status === 'pending'),
      isFetching: states.some(({ fetchStatus }) => fetchStatus === 'fetching'),
      isError: states.some(({ status }) => status === 'error') || this.#failedAfter.get(key) === (head?.data ?? null),
      isHeadLoading: isPending && this.#first.has(key),
      isHeadFetching: head?.fetchStatus === 'fetching',
    }
    const isWaiting = head !== undefined && (head.isInvalidated || head.fetchStatus === 'fetching')
    const arrivals = before?.arrivals ?? []
    return { branch, cursors, pages: drawn, sorted, own, strays, parents, isWaiting, arrivals, shown }
  }

  /** Reuses the object of an unchanged issue from another page or query, so that its row doesn't rerender. */
  readonly #asBefore = (issue: Issue): Issue => {
    const held = this.#issues.get(issue.id)
    if (held === issue) return held
    const next = held ? replaceEqualDeep(held, issue) : issue
    this.#issues.set(issue.id, next)
    return next
  }
}
