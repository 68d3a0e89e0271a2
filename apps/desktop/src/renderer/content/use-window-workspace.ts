import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useLayoutEffect } from 'react'
import { launchWorkspaceSlug, otherWindowWorkspaces, resolveWindowWorkspace } from './window-workspaces.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'

/** Keeps the window on a workspace that its person has. Before the first paint, so that no foreign tabs flash up. */
export function useWindowWorkspace(workspaces: Workspace[], ready: boolean): void {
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
