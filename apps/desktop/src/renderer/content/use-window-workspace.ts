import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useEffectEvent, useLayoutEffect } from 'react'
import { moveWorkspaceTabs, updateIssuePrefix } from '../tabs/store/move-workspace-tabs.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { keepOwnWorkspace } from './keep-own-workspace.ts'
import { useSlugChanges } from './use-slug-changes.ts'

/**
 * Ensures that the window shows one of the user's workspaces. Runs in a layout effect, so that tabs of another
 * workspace never appear.
 */
export function useWindowWorkspace(workspaces: Workspace[], ready: boolean): void {
  useSlugChanges(workspaces, (from, to) => useTabStore.setState((tabs) => moveWorkspaceTabs(tabs, from, to)))
  const updateIssuePrefixes = useEffectEvent(() => {
    for (const workspace of workspaces) useTabStore.setState((tabs) => updateIssuePrefix(tabs, workspace))
  })
  // Only for restored tabs. Pages that are open update their URL themselves.
  useLayoutEffect(() => {
    if (ready) updateIssuePrefixes()
  }, [ready])
  const activeSlug = useTabStore((state) => state.activeWorkspaceSlug)
  useLayoutEffect(() => {
    if (ready) keepOwnWorkspace(workspaces)
    // oxlint-disable-next-line react/exhaustive-effect-dependencies -- must also run when a stored tab switches to a workspace that the user no longer has
  }, [workspaces, ready, activeSlug])
}
