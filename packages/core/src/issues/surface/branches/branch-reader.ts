import { CancelledError, type QueryClient } from '@tanstack/react-query'
import { hashQueryKey } from '../../../cache/hash-query-key.ts'
import { onceAFrame } from '../../../lib/once-a-frame.ts'
import type { IssueTableRowsPage } from '../../../types/issue-table.ts'
import { BranchPages, PAGES_READ_AGAIN, type BranchPlan } from './branch-pages.ts'
import { HEAD_ALONE, rebaseCursorState, withCursors, type BranchCursorState, type Cursor } from './cursor-state.ts'
import { ShownBranches, type BranchSnapshot } from './shown-branches.ts'
import { needsTailRefetch, type BranchState, type TailRefetch } from './tail-step.ts'

/**
 * Loads the branches of a page of issues, each as a chain of pages. `BranchPages` holds their cache entries, `needsTailRefetch`
 * decides what a new first page means for the others, and `ShownBranches` computes the rows. Hundreds of events and
 * responses can arrive within one frame, so all of this runs once for all of them.
 */
export class BranchReader {
  readonly #pages: BranchPages
  readonly #shown: ShownBranches
  readonly #listeners = new Set<() => void>()
  readonly #soon = onceAFrame(() => this.#update())
  #plan: BranchPlan | null = null
  /** The latest plan. It becomes `#plan` when its pages have loaded. */
  #nextPlan: BranchPlan | null = null
  #state: BranchCursorState = { identity: '', cursors: new Map() }
  /** By branch: the running or failed refetch of its pages after the first one. */
  #refetches = new Map<string, TailRefetch>()

  constructor(client: QueryClient) {
    this.#pages = new BranchPages(client, this.#soon.ask)
    this.#shown = new ShownBranches(client)
  }

  /**
   * Switches to a new plan. If only other issues match the filter, for example because one was read in a view of unread issues,
   * the old rows stay until as many new ones have loaded.
   */
  follow(plan: BranchPlan | null): void {
    if (plan === this.#nextPlan) return
    this.#nextPlan = plan
    const shown = this.#plan?.query
    if (plan && plan.query !== shown && plan.query.sort === shown?.sort)
      void this.#readAhead(plan).then(() => plan === this.#nextPlan && this.#switchTo(plan))
    else this.#switchTo(plan)
  }

  /** Loads as many pages of a new plan as are shown. The switch to it requests those that have failed again. */
  #readAhead(plan: BranchPlan): Promise<unknown> {
    const readBranch = async (key: string, count: number, cursor: Cursor = null): Promise<void> => {
      if (count === 0) return
      const { next_cursor: next } = await this.#pages.read(key, cursor, plan)
      if (next) await readBranch(key, count - 1, next)
    }
    return Promise.allSettled(
      plan.branches.map(({ key }) => readBranch(key, Math.min(this.#cursorsOf(key).length, PAGES_READ_AGAIN))),
    )
  }

  #switchTo(plan: BranchPlan | null): void {
    const isSameSort = plan?.query.sort === this.#plan?.query.sort
    // Pages of a flat list can't be used as placeholders for a tree, or the other way round.
    if (plan?.ws !== this.#plan?.ws || plan?.hierarchy !== this.#plan?.hierarchy) this.#shown.forget()
    if (!isSameSort) this.#shown.sortAnew()
    this.#plan = plan
    const before = this.#state
    if (plan) this.#state = this.#rebase(plan)
    const isNewQuery = this.#state.identity !== before.identity
    this.#pages.follow(plan, isNewQuery)
    if (plan && isNewQuery) {
      // Whatever is cached is shown at once, and the other branches load separately.
      const cached = plan.branches.filter(({ key }) => this.#pages.stateOf(key, null).data)
      this.#shown.startQuery(cached.length > 0 ? cached : plan.branches)
      // A list that is opened again is as long as it was, so that its scroll position shows the same rows.
      if (before.identity === '' || isSameSort)
        for (const { key } of cached) this.#setCursors(key, this.#pages.cachedCursors(key))
    }
    // A refetch ends with its query, and when its branch is no longer in the plan.
    const continued = new Set(isNewQuery ? [] : plan?.branches.map(({ key }) => key))
    for (const key of this.#refetches.keys()) if (!continued.has(key)) this.#refetches.delete(key)
    this.#update()
  }

  #rebase({ ws, query, group, branches, startsAtOnce, hierarchy = false }: BranchPlan): BranchCursorState {
    const identity = hashQueryKey([ws, query, group, hierarchy])
    const isNew = identity !== this.#state.identity
    // Branches that were visible before a filter change are reloaded without waiting for the view to request them.
    const started = branches.filter(({ key }) => startsAtOnce || (isNew && this.#shown.hasPlaceholder(key)))
    return rebaseCursorState(
      this.#state,
      identity,
      started.map(({ key }) => key),
    )
  }

  readonly getSnapshot = (): BranchSnapshot => this.#shown.snapshot

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    if (this.#listeners.size === 1) this.#update()
    return () => {
      this.#listeners.delete(listener)
      if (this.#listeners.size === 0) this.#stop()
    }
  }

  #stop(): void {
    this.#soon.cancel()
    this.#refetches = new Map([...this.#refetches].filter(([, { hasFailed }]) => hasFailed))
    this.#pages.stopObserving()
  }

  /** Loads the next page of a branch, or its first one. */
  loadMore(key: string): void {
    const cursors = this.#cursorsOf(key)
    if (cursors.length === 0) this.#setCursors(key, HEAD_ALONE)
    else {
      const next = this.getSnapshot().get(key)?.nextCursor ?? null
      if (next === null || cursors.includes(next)) return
      this.#setCursors(key, [...cursors, next])
    }
    this.#update()
  }

  /** Retries all pages of one branch. */
  retry(key: string): void {
    if (this.#refetches.get(key)?.hasFailed) this.#refetches.delete(key)
    for (const cursor of this.#cursorsOf(key)) this.#pages.retry(key, cursor)
    this.#soon.ask()
  }

  readonly #cursorsOf = (key: string): readonly Cursor[] => this.#state.cursors.get(key) ?? []

  #setCursors(key: string, cursors: readonly Cursor[]): void {
    this.#state = withCursors(this.#state, key, cursors)
  }

  readonly #stateOf = (key: string): BranchState => {
    const cursors = this.#cursorsOf(key)
    const pages = cursors.map((cursor) => this.#pages.stateOf(key, cursor))
    return { cursors, pages, refetch: this.#refetches.get(key) }
  }

  #update(): void {
    if (this.#listeners.size > 0) {
      this.#followHeads()
      this.#pages.observe(this.#cursorsOf, this.#shown.offPage)
    }
    const { size } = this.#shown.offPage
    if (this.#shown.update(this.#plan, this.#stateOf)) for (const listener of this.#listeners) listener()
    if (this.#shown.offPage.size > size) this.#soon.ask() // the next update observes them
  }

  #followHeads(): void {
    for (const { key } of this.#plan?.branches ?? []) {
      const state = this.#stateOf(key)
      if (needsTailRefetch(state)) void this.#refetchTail(key, state.pages[0]!.data!)
    }
  }

  /** Loads as many pages as before, starting from a new first one. The old ones stay visible until all have arrived. */
  async #refetchTail(key: string, head: IssueTableRowsPage): Promise<void> {
    const own: TailRefetch = { head, hasFailed: false }
    this.#refetches.set(key, own)
    const isCurrent = () => this.#refetches.get(key) === own
    const cursors: Cursor[] = [null]
    let page = head
    try {
      while (page.next_cursor && cursors.length < Math.min(this.#cursorsOf(key).length, PAGES_READ_AGAIN)) {
        cursors.push(page.next_cursor)
        page = await this.#pages.read(key, page.next_cursor)
        if (!isCurrent()) return
      }
      this.#replaceCursors(key, cursors)
      this.#refetches.delete(key)
    } catch (error) {
      if (!isCurrent()) return
      // A change in this window cancels the refetch, and the first page is then fetched again.
      if (error instanceof CancelledError) this.#refetches.delete(key)
      else own.hasFailed = true
    }
    this.#soon.ask()
  }

  /**
   * Removes old pages from the cache, because no cursor leads to them any more. In a busy workspace there would be
   * thousands before they expire.
   */
  #replaceCursors(key: string, cursors: readonly Cursor[]): void {
    const old = this.#cursorsOf(key).filter((cursor) => !cursors.includes(cursor))
    this.#setCursors(key, cursors)
    this.#pages.observe(this.#cursorsOf, this.#shown.offPage)
    for (const cursor of old) this.#pages.remove(key, cursor)
  }
}
