import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useLayoutEffect } from 'react'
import { launchWorkspaceSlug, otherWindowWorkspaces, resolveWindowWorkspace } from './window-workspaces.ts'
import { moveWorkspaceTabs } from '../tabs/store/move-workspace-tabs.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { useSlugChanges } from './use-slug-changes.ts'

/**
 * Ensures that the window shows one of the user's workspaces. Runs in a layout effect, so that tabs of another
 * workspace never appear.
 */
export function useWindowWorkspace(workspaces: Workspace[], ready: boolean): void {
  useSlugChanges(workspaces, (from, to) => useTabStore.setState((tabs) => moveWorkspaceTabs(tabs, from, to)))
  useLayoutEffect(() => {
    if (!ready) return
    const slugs = workspaces.map(({ slug }) => slug)
    const tabs = useTabStore.getState()
    tabs.validateWorkspaceSlugs(new Set(slugs))
    if (slugs.length === 0) return
    const { activeWorkspaceSlug: active } = useTabStore.getState()
    const wanted = resolveWindowWorkspace({
      slugs,
      active,
      launch: launchWorkspaceSlug(),
      elsewhere: otherWindowWorkspaces(),
    })
    if (wanted !== undefined && wanted !== active) tabs.switchWorkspace(wanted)
  }, [workspaces, ready])
}
