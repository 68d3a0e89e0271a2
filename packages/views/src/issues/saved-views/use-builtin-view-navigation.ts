import { type BuiltinViewKey, FILTERED_BUILTIN_VIEWS } from '@quorvel/core/issue-views/builtin-views.ts'
import { issueViewTarget } from '@quorvel/core/issue-views/issue-view-target.ts'
import {
  issueViewContainerKey,
  useActiveIssueViewStore,
  WORKSPACE_SCOPE,
} from '@quorvel/core/paths/active-issue-view.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useMemo } from 'react'

/** Returns functions that open the built-in views. All of them are on the workspace's issues page. */
export function useBuiltinViewNavigation() {
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  return useMemo(
    () => ({
      hrefFor: (key: BuiltinViewKey): string =>
        key === 'all_issues' ? paths.issues() : issueViewTarget(ws, FILTERED_BUILTIN_VIEWS[key], paths).href,
      /**
       * Activates the view in the store. Call it before navigating in the same tab, because the page may still have
       * another view open.
       */
      prepare: (key: BuiltinViewKey) =>
        useActiveIssueViewStore
          .getState()
          .setActive(issueViewContainerKey(ws, WORKSPACE_SCOPE), key === 'all_issues' ? null : key),
    }),
    [ws, paths],
  )
}
