import { create } from 'zustand'

/** Whose saved views an issue page offers. */
export interface IssueViewScope {
  scope_type: 'workspace' | 'my' | 'project'
  scope_id?: string
}

export const WORKSPACE_SCOPE: IssueViewScope = { scope_type: 'workspace' }
export const MY_VIEW_SCOPE: IssueViewScope = { scope_type: 'my' }

/** Names one issue page of one workspace. */
export const issueViewContainerKey = (workspaceId: string, { scope_type, scope_id }: IssueViewScope): string =>
  [workspaceId, scope_type, scope_id].filter(Boolean).join(':')

interface ActiveIssueViews {
  /** The open view by container key. */
  active: Record<string, string | null>
  setActive: (containerKey: string, viewId: string | null) => void
}

/** Which saved view each issue page shows. The address names it in `view`, which is what outlives the page. */
export const useActiveIssueViewStore = create<ActiveIssueViews>()((set) => ({
  active: {},
  setActive: (containerKey, viewId) => set(({ active }) => ({ active: { ...active, [containerKey]: viewId } })),
}))
