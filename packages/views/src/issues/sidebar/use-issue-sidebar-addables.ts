/*
 * Works out which empty sidebar sections can be offered for a first entry. It reads the lists
 * behind the sections, tests each for emptiness and for whether an entry is possible at all, and
 * returns the matches in menu order. Pull requests also need a code host, which a helper finds
 * from the workspace's repositories or its connections.
 */
import { issueWakeupsOptions } from '@quorvel/core/issue-wakeups/wakeup-lists.ts'
import { issueEnvironmentsOptions } from '@quorvel/core/issues/queries/issue-environments.ts'
import { issueDuplicatesOptions } from '@quorvel/core/issues/relations/issue-duplicates.ts'
import { issueRelations } from '@quorvel/core/issues/relations/issue-relations.ts'
import { useIssueSidebarSectionsStore } from '@quorvel/core/issues/stores/issue-sidebar-sections-store.ts'
import { issueBehavesAsAny } from '@quorvel/core/issues/status-category.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { githubInstallationsOptions, vcsConnectionsOptions } from '@quorvel/core/source-control/code-hosts.ts'
import { issuePullRequestsOptions } from '@quorvel/core/source-control/issue-pull-requests.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useCurrentWorkspace } from '@quorvel/core/workspace/current-workspace.ts'
import { useQuery } from '@tanstack/react-query'
import { ADDABLE_ORDER, type AddableSection } from './sidebar-sections.ts'

interface AddablesOptions {
  issue: Issue
  /** If false, nothing is fetched. */
  enabled: boolean
  /** Whether the workspace shows pull requests in the issue sidebar. */
  pullRequestsAvailable: boolean
}

/** Returns the empty sections to which this person can add an entry. Each check uses the same query as its section. */
export function useIssueSidebarAddables({ issue, enabled, pullRequestsAvailable }: AddablesOptions): AddableSection[] {
  const ws = useWorkspaceId()
  const hidden = useIssueSidebarSectionsStore((state) => state.hidden)
  const { data: duplicates } = useQuery({ ...issueDuplicatesOptions(ws, issue.id), enabled })
  const { data: wakeups } = useQuery({ ...issueWakeupsOptions(ws, issue.id), enabled })
  const { data: environments } = useQuery({ ...issueEnvironmentsOptions(ws, issue.id), enabled })
  // Keeps both the pull request list and the code host queries from being sent when the workspace
  // doesn't show pull requests.
  const withPullRequests = enabled && pullRequestsAvailable
  const { data: pullRequests } = useQuery({ ...issuePullRequestsOptions(issue.id), enabled: withPullRequests })
  const hasCodeHost = useHasCodeHost(withPullRequests)
  // A disabled query can still return cached data, so switching off the fetches alone would not
  // empty the result. The return comes after the hooks, which must run on each render.
  if (!enabled) return []

  // A list that hasn't loaded gives undefined or false, so a section is not offered before it is
  // known to be empty. Environments count pending and failed starts too: 0 + 1 + 0 is not empty.
  // They also need a config with at least one environment, or there would be nothing to start.
  const addable: Record<AddableSection, boolean | undefined> = {
    wakeups: wakeups?.length === 0 && !issueBehavesAsAny(issue, ['done', 'closed']),
    relations: duplicates && issue.blocked_by && issueRelations(issue, duplicates.duplicates).empty,
    pull_requests:
      withPullRequests && hasCodeHost && pullRequests?.auto_complete != null && pullRequests.pull_requests.length === 0,
    environments:
      environments &&
      environments.environments.length + environments.pending_starts.length + environments.failed_starts.length === 0 &&
      environments.configs.some((config) => config.environments.length > 0),
  }
  // Filtering the constant list gives the menu order. A section the person has hidden is left out,
  // even if it is empty.
  return ADDABLE_ORDER.filter((id) => addable[id] && !hidden.includes(id))
}

/** Whether the workspace has a repository or a connected code host, so that it can have pull requests. */
function useHasCodeHost(enabled: boolean): boolean {
  const ws = useWorkspaceId()
  const hasRepositories = (useCurrentWorkspace()?.repos?.length ?? 0) > 0
  // A repository already settles the answer, so the two connection queries are sent only without
  // one.
  const asks = { enabled: enabled && !hasRepositories }
  const { data: github } = useQuery({ ...githubInstallationsOptions(ws), ...asks })
  const { data: vcs } = useQuery({ ...vcsConnectionsOptions(ws), ...asks })
  // One match is enough: no repository, no GitHub installation and one other connection give true.
  // Until an answer has arrived, its count is 0.
  return hasRepositories || (github?.installations.length ?? 0) > 0 || (vcs?.connections.length ?? 0) > 0
}
