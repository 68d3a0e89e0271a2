import { create } from 'zustand'
import { toggled } from '../../lib/toggled.ts'

/** By issue, the ids of the comments that head a thread. Kept as long as the page: to whoever comes back later, all is news again. */
type ThreadsByIssue = Readonly<Record<string, ReadonlySet<string>>>

const none: ReadonlySet<string> = new Set()
const withToggled = (threads: ThreadsByIssue, issueId: string, rootId: string): ThreadsByIssue => ({
  ...threads,
  [issueId]: new Set(toggled([...(threads[issueId] ?? none)], rootId)),
})

interface CommentCollapseState {
  collapsed: ThreadsByIssue
  isCollapsed: (issueId: string, rootId: string) => boolean
  toggle: (issueId: string, rootId: string) => void
  collapseAll: (issueId: string, rootIds: readonly string[]) => void
  expandAll: (issueId: string) => void
}

/** Threads of which the person sees only the head. */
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
  /** Opens these beside those that are open. */
  expandAll: (issueId: string, rootIds: readonly string[]) => void
  collapseAll: (issueId: string) => void
}

/** Settled threads that the person has opened. One that is settled later folds all the same. */
export const useResolvedExpandStore = create<ResolvedExpandState>()((set) => ({
  expanded: {},
  toggle: (issueId, rootId) => set(({ expanded }) => ({ expanded: withToggled(expanded, issueId, rootId) })),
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
