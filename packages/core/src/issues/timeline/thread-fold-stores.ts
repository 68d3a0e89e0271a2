/*
 * Remembers in memory which threads the reader has folded or unfolded, separately for each issue.
 * One store holds threads collapsed by hand, the other resolved threads that were opened again.
 * Each change builds a new record and a new set for the affected issue, while other issues keep
 * their sets, so the hooks at the end rerender only for their own issue.
 */
import { create } from 'zustand'
import { toggled } from '../../lib/toggled.ts'

/** Ids of thread roots by issue id. Not persisted. */
type ThreadsByIssue = Readonly<Record<string, ReadonlySet<string>>>

/**
 * One shared empty set, so that selectors return the same reference while an issue has no entry. A
 * new set on each call would look like a change to the store's subscribers.
 */
const none: ReadonlySet<string> = new Set()
const withToggled = (threads: ThreadsByIssue, issueId: string, rootId: string): ThreadsByIssue => ({
  ...threads,
  [issueId]: new Set(toggled([...(threads[issueId] ?? none)], rootId)),
})

interface CommentCollapseState {
  collapsed: ThreadsByIssue
  isCollapsed: (issueId: string, rootId: string) => boolean
  toggle: (issueId: string, rootId: string) => void
  /**
   * Replaces the issue's set, so that exactly these threads are collapsed afterwards.
   */
  collapseAll: (issueId: string, rootIds: readonly string[]) => void
  expandAll: (issueId: string) => void
}

/** Threads that the reader has collapsed to one line. */
export const useCommentCollapseStore = create<CommentCollapseState>()((set, get) => ({
  collapsed: {},
  isCollapsed: (issueId, rootId) => get().collapsed[issueId]?.has(rootId) ?? false,
  toggle: (issueId, rootId) => set(({ collapsed }) => ({ collapsed: withToggled(collapsed, issueId, rootId) })),
  collapseAll: (issueId, rootIds) =>
    set(({ collapsed }) => ({ collapsed: { ...collapsed, [issueId]: new Set(rootIds) } })),
  expandAll: (issueId) => set(({ collapsed }) => ({ collapsed: { ...collapsed, [issueId]: none } })),
}))

interface ResolvedExpandState {
  expanded: ThreadsByIssue
  toggle: (issueId: string, rootId: string) => void
  /** Unfolds these threads. Others that are already unfolded stay so. */
  expandAll: (issueId: string, rootIds: readonly string[]) => void
  collapseAll: (issueId: string) => void
}

/** Resolved threads that the reader has unfolded. */
export const useResolvedExpandStore = create<ResolvedExpandState>()((set) => ({
  expanded: {},
  toggle: (issueId, rootId) => set(({ expanded }) => ({ expanded: withToggled(expanded, issueId, rootId) })),
  // Adds to the set instead of replacing it: with a unfolded, passing b leaves a and b unfolded.
  expandAll: (issueId, rootIds) =>
    set(({ expanded }) => ({
      expanded: { ...expanded, [issueId]: new Set([...(expanded[issueId] ?? none), ...rootIds]) },
    })),
  collapseAll: (issueId) => set(({ expanded }) => ({ expanded: { ...expanded, [issueId]: none } })),
}))

export const useCollapsedThreads = (issueId: string): ReadonlySet<string> =>
  useCommentCollapseStore(({ collapsed }) => collapsed[issueId] ?? none)

export const useExpandedResolvedThreads = (issueId: string): ReadonlySet<string> =>
  useResolvedExpandStore(({ expanded }) => expanded[issueId] ?? none)
