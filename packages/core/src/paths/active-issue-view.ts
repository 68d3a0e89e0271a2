import { create } from 'zustand'

/** The page whose saved views are listed. */
export interface IssueViewScope {
  scope_type: 'workspace' | 'my' | 'project'
  scope_id?: string
}

export const WORKSPACE_SCOPE: IssueViewScope = { scope_type: 'workspace' }
export const MY_VIEW_SCOPE: IssueViewScope = { scope_type: 'my' }

/** Identifies one issue page of a workspace. */
export const issueViewContainerKey = (workspaceId: string, { scope_type, scope_id }: IssueViewScope): string =>
  [workspaceId, scope_type, scope_id].filter(Boolean).join(':')

interface ActiveIssueViews {
  /** The open view by container key. */
  active: Record<string, string | null>
  /** The last call of `setActive`. A new object each time, so that opening the same view again can be noticed. */
  latest: { containerKey: string; viewId: string | null } | null
  setActive: (containerKey: string, viewId: string | null) => void
}

/** The open saved view of each issue page. It is also in the URL as `view`, which restores it after a reload. */
export const useActiveIssueViewStore = create<ActiveIssueViews>()((set) => ({
  active: {},
  latest: null,
  setActive: (containerKey, viewId) =>
    set(({ active }) => ({ active: { ...active, [containerKey]: viewId }, latest: { containerKey, viewId } })),
}))
