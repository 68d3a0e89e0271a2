import { CancelledError, QueryObserver, replaceEqualDeep, type QueryClient } from '@tanstack/react-query'
import { shallow } from 'zustand/shallow'
import { hashQueryKey } from '../../../cache/hash-query-key.ts'
import { PACE_MS } from '../../../cache/rereads.ts'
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
/** More than these are not read again after each change by others: they load anew when somebody scrolls there. */
const PAGES_READ_AGAIN = 100
/** While changes keep coming, a long branch is read less often than a short one, so that both cost the same. */
const PAGES_A_SECOND = 8

export interface BranchPlan {
  ws: string
  query: IssueTableQuery
  group: IssueTableGroup
  branches: readonly Branch[]
  /** Without it a branch reads nothing until somebody asks for its rows. */
  startsAtOnce: boolean
  /** Each branch is one level of the tree of sub-issues. */
  hierarchy?: boolean
  /** Nobody loses their place by their own change either. For views whose rows are changed where they stand. */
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

const isSameSet = (one: ReadonlySet<string>, other: ReadonlySet<string>) =>
  one === other || (one.size === other.size && [...one].every((id) => other.has(id)))

/**
 * Reads the branches of a page of issues, each as a chain of pages. Hundreds of events and answers can arrive within one frame: what is
 * shown is worked out once for all of them, and only for branches in which something is different.
 *
 * A branch whose first page is read again has outdated cursors behind it. After a change of this window it falls back to that page.
 * After changes by others it reads as many pages as it had, and shows the old ones until they are there: somebody who has scrolled far
 * down in a busy workspace stays where they are.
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
  /** By the hash of the page's cache entry. */
  readonly #observers = new Map<string, () => void>()
  /** Those hashes, by branch and cursor: every page is looked at several times whenever one of them changes. */
  #hashes = new Map<string, Map<Cursor, string>>()
  /** The first page that each branch showed last. It stands in while that of another query loads. */
  #lastHeads = new Map<string, IssueTableRowsPage>()
  /** The branches that are reading their pages anew. */
  #rereads = new Map<string, symbol>()
  /** The first page after which such a read has failed. */
  #failedAfter = new Map<string, IssueTableRowsPage>()
  #issues = new Map<string, Issue>()
  /** What the query began with. A column that is shown later loads by itself, and must not blank the page. */
  #first: ReadonlySet<string> = new Set()
  #hasOwnWrite = false
  #stopWatchingWrites = () => {}

  constructor(client: QueryClient) {
    this.#client = client
  }

  /** Does nothing for the plan that it has. */
  follow(plan: BranchPlan | null): void {
    if (plan === this.#plan) return
    if (plan?.ws !== this.#plan?.ws) {
      this.#lastHeads = new Map()
      this.#issues = new Map()
    }
    // A list says nothing of what a tree will show.
    if (plan?.hierarchy !== this.#plan?.hierarchy) this.#lastHeads = new Map()
    this.#plan = plan
    this.#branches = new Map(plan?.branches.map((branch) => [branch.key, branch]))
    if (plan) this.#rebase(plan)
    this.#update()
  }

  #rebase({ ws, query, group, branches, startsAtOnce, hierarchy = false }: BranchPlan): void {
    const identity = hashQueryKey([ws, query, group, hierarchy])
    const isNew = identity !== this.#state.identity
    // What people have looked at stays on show while they change a filter, so it must load again without being asked for.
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

  /** Reads the next page of a branch, or its first one. */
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

  /** Asks again for every page of a branch, and of no other one. */
  retry(key: string): void {
    this.#failedAfter.delete(key)
    for (const cursor of this.#cursorsOf(key))
      this.#client
        .getQueryCache()
        .get(this.#hashOf(key, cursor))
        ?.fetch()
        .catch(() => {}) // the entry holds its error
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

  /** Decides what becomes of the pages behind a first page that is read again. */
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
      // Old pages that stand in for new ones would hide the change.
      if (
        this.#hasOwnWrite &&
        !this.#plan.staysInPlace &&
        (head.fetchStatus === 'fetching' || !isWriting || !isWhole)
      ) {
        this.#rereads.delete(key)
        this.#setCursors(key, HEAD_ALONE)
        continue
      }
      // A first page that no longer fits is not shown, so the others follow it even when it is stale already.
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
      // A change of this window stops reads, and has the first page read again.
      if (this.#rereads.get(key) === own && !(error instanceof CancelledError)) this.#failedAfter.set(key, head)
    }
    if (this.#rereads.get(key) === own) this.#rereads.delete(key)
    this.#soon.ask()
  }

  /** Nothing leads to the old pages any more. In a busy workspace they would pile up by the thousand before the cache drops them. */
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

  /** Keeps the wanted pages in the cache, and has those read that are not there. */
  #observe(): void {
    const wanted = new Set<string>()
    for (const { key } of this.#plan?.branches ?? [])
      for (const cursor of this.#cursorsOf(key)) {
        const hash = this.#hashOf(key, cursor)
        wanted.add(hash)
        if (this.#observers.has(hash)) continue
        const observer = new QueryObserver<IssueTableRowsPage>(this.#client, {
          ...this.#optionsOf(key, cursor),
          // A refresh reads only first pages. What follows them depends on the cursors that they bring.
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
      // The same list for the same rows, and the same branch when nothing in it is different.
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
      // Read anew, while the one behind it is not: together they would leave a gap.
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

  /** An issue that comes again with another page or query keeps its object, so that its row is not drawn again. */
  readonly #asBefore = (issue: Issue): Issue => {
    const held = this.#issues.get(issue.id)
    if (held === issue) return held
    const next = held ? replaceEqualDeep(held, issue) : issue
    this.#issues.set(issue.id, next)
    return next
  }
}
