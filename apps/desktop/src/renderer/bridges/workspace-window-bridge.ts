import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceList } from '@quorvel/views/workspace/use-workspace-list.ts'
import { useEffect, useEffectEvent } from 'react'
import { toast } from 'sonner'
import {
  nextWorkspaceForNewWindow,
  openWorkspaceInNewWindow,
  otherWindowWorkspaces,
  rememberWindowWorkspace,
} from '../content/window-workspaces.ts'
import { showPath } from '../tabs/navigation/navigation-adapter.ts'
import { useTabStore } from '../tabs/store/tab-store.ts'

/** Reports the window's workspace to the main process, and handles the requests about workspaces that it sends. */
export function WorkspaceWindowBridge(): null {
  const { t } = useT('layout')
  const isSignedIn = useAuthStore((state) => state.user !== null)
  const { workspaces } = useWorkspaceList({ enabled: isSignedIn })
  const activeSlug = useTabStore((state) => state.activeWorkspaceSlug)

  useEffect(() => {
    rememberWindowWorkspace(activeSlug)
    window.desktopAPI?.reportWindowWorkspace(activeSlug)
  }, [activeSlug])

  const openNextWorkspace = useEffectEvent(() => {
    // Before sign-in the shortcut does nothing. It is still handled here, so that it isn't queued and opens a window
    // later.
    if (!isSignedIn || workspaces.length === 0) return
    const slugs = workspaces.map(({ slug }) => slug)
    const next = nextWorkspaceForNewWindow(slugs, activeSlug, otherWindowWorkspaces())
    if (next === undefined) toast(t(($) => $.rail.all_workspaces_open))
    else openWorkspaceInNewWindow(next)
  })
  useEffect(() => window.desktopAPI?.onNewWindowShortcut(() => openNextWorkspace()), [])

  useEffect(() => window.desktopAPI?.onOpenWorkspacePath(({ path, navigate: exact }) => showPath(path, { exact })), [])
  return null
}
