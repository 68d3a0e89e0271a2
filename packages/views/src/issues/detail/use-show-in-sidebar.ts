/*
 * Decides whether the sidebar can reveal an issue, and returns the action that does so, or null.
 * The action exists only on a page below the issues path, inside a sidebar, for users who aren't
 * guests, and if the issue's project, or the group for issues without one, is shown there. Calling
 * it opens the sidebar and then leaves a locate request in the sidebar tree store.
 */
import { useAuthStore } from '@quorvel/core/auth/auth-store.ts'
import { NO_PROJECT_SIDEBAR_SOURCE, projectSidebarSource } from '@quorvel/core/issues/keys.ts'
import { useSidebarTreeStore } from '@quorvel/core/issues/stores/sidebar-tree-store.ts'
import { useSidebarProjectPrefs } from '@quorvel/core/issues/surface/sidebar/project-prefs.ts'
import { sidebarProjects } from '@quorvel/core/issues/surface/sidebar/sidebar-projects.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useSidebarSafe } from '@quorvel/ui/components/sidebar.tsx'
import { useQuery } from '@tanstack/react-query'
import { useNavigation } from '../../navigation/navigation-context.tsx'

/** Reveals the current page's issue in the work panel. Null if the panel doesn't list it, or on pages other than the issue's own. */
export function useShowInSidebar(issue: Pick<Issue, 'id' | 'project_id'> | null): (() => void) | null {
  const ws = useWorkspaceId()
  const { pathname } = useNavigation()
  // The added slash keeps the issues path itself, which ends before it, from matching.
  const isIssuePage = pathname.startsWith(`${useWorkspacePaths().issues()}/`)
  const navigation = useSidebarSafe()
  // The panel of guests lists no issues.
  const isGuest = useIsGuest(ws)
  const userId = useAuthStore(({ user }) => user?.id)
  // Hooks must run in the same order on every render, so the conditions choose the argument here
  // and the early return waits until after the last hook.
  const { projectSettings, projectOrder } = useSidebarProjectPrefs(isIssuePage && navigation ? ws : '')
  const projectId = issue?.project_id
  const { data: list } = useQuery(projectListOptions(isIssuePage && navigation && projectId ? ws : ''))
  if (!issue || !isIssuePage || !navigation || isGuest) return null

  // Until the project list has loaded, an empty one is used; the result is computed again once it
  // arrives.
  const isListed = projectId
    ? sidebarProjects(list?.projects ?? [], projectSettings, projectOrder, userId).some(({ id }) => id === projectId)
    : projectSettings.showNoProject
  if (!isListed) return null
  return () => {
    if (navigation.isCompact) navigation.setOpenMobile(true)
    else navigation.setOpen(true)
    const source = projectId ? projectSidebarSource(projectId) : NO_PROJECT_SIDEBAR_SOURCE
    useSidebarTreeStore.getState().requestLocate({ issueId: issue.id, source })
  }
}
