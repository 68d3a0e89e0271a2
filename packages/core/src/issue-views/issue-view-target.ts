/*
 * Maps the scope of a saved view to the page that shows it. A local helper builds the target for
 * each outcome, so the path, the link and the container key agree on one scope.
 */
import type { IssueView } from '../api/endpoints/views.ts'
import {
  type IssueViewScope,
  issueViewContainerKey,
  MY_VIEW_SCOPE,
  WORKSPACE_SCOPE,
} from '../paths/active-issue-view.ts'
import type { WorkspacePaths } from '../paths/workspace-paths.ts'

export interface IssueViewTarget {
  scope: IssueViewScope
  path: string
  href: string
  containerKey: string
}

/** The page on which a view opens. Views with an unknown scope open on the workspace's issues page. */
export function issueViewTarget(
  wsId: string,
  { id, scope_type, scope_id }: Pick<IssueView, 'id' | 'scope_type' | 'scope_id'>,
  paths: Pick<WorkspacePaths, 'issues' | 'myIssues' | 'projectDetail'>,
): IssueViewTarget {
  // The id is escaped for the query string: `v&1` becomes `?view=v%261`, where a bare `&` would
  // end the parameter.
  const at = (scope: IssueViewScope, path: string): IssueViewTarget => ({
    scope,
    path,
    href: `${path}?view=${encodeURIComponent(id)}`,
    containerKey: issueViewContainerKey(wsId, scope),
  })
  if (scope_type === 'my') return at(MY_VIEW_SCOPE, paths.myIssues())
  // Without a `scope_id` there is no project to link to, so such a view falls through to the
  // workspace.
  if (scope_type === 'project' && scope_id) return at({ scope_type, scope_id }, paths.projectDetail(scope_id))
  return at(WORKSPACE_SCOPE, paths.issues())
}
