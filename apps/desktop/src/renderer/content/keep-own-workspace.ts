import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'
import { launchWorkspaceSlug, otherWindowWorkspaces } from './window-workspaces.ts'

/**
 * Drops the tabs of workspaces that the user no longer has. If the window showed one of them, it switches to a workspace
 * that no other window shows. If there is none, the window closes: two windows on one workspace would overwrite each
 * other's tabs.
 */
export function keepOwnWorkspace(workspaces: readonly Workspace[]): void {
  const slugs = workspaces.map(({ slug }) => slug)
  const tabs = useTabStore.getState()
  const active = tabs.activeWorkspaceSlug
  const [first] = slugs
  if (first !== undefined && (active === null || !slugs.includes(active))) {
    const elsewhere = new Set(otherWindowWorkspaces())
    const launch = launchWorkspaceSlug()
    const free = slugs.filter((slug) => !elsewhere.has(slug))
    const next = free.find((slug) => slug === launch) ?? free[0]
    if (next === undefined && window.desktopAPI?.focusWorkspaceWindow(first)) {
      window.desktopAPI.closeWindow()
      return
    }
    // Before the old tabs are dropped, so that the window always shows a workspace.
    tabs.switchWorkspace(next ?? first)
  }
  tabs.validateWorkspaceSlugs(new Set(slugs))
  // A start takes the last workspace as the current one before it knows whether the user still has it.
  if (first === undefined) setCurrentWorkspace(null, null)
}
