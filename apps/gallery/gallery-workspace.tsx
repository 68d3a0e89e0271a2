import { agentTaskSnapshotKeys } from '@quorvel/core/agents/keys.ts'
import { setApiInstance, type ApiClient } from '@quorvel/core/api/client.ts'
import { bucketIssues } from '@quorvel/core/issues/cache/buckets.ts'
import { issueKeys } from '@quorvel/core/issues/keys.ts'
import { WorkspaceSlugProvider } from '@quorvel/core/paths/workspace-slug.tsx'
import { githubKeys } from '@quorvel/core/source-control/issue-pull-requests.ts'
import type { Issue, IssueBlockerRef } from '@quorvel/core/types/issue.ts'
import { TooltipProvider } from '@quorvel/ui/components/tooltip.tsx'
import { fixtureCache } from '@quorvel/views/issues/testing/fixture-cache.ts'
import { FIXTURE_WORKSPACE, makeFixtureWorkspace } from '@quorvel/views/issues/testing/fixture-workspace.ts'
import { NavigationProvider } from '@quorvel/views/navigation/navigation-context.tsx'
import { stillNavigation } from '@quorvel/views/testing/still-navigation.ts'
import { type QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { useState, type ReactNode } from 'react'

const ws = FIXTURE_WORKSPACE
export const workspace = makeFixtureWorkspace(24)

const refTo = ({ id, identifier, title, status }: Issue, more: Partial<IssueBlockerRef> = {}): IssueBlockerRef => ({
  id,
  identifier,
  title,
  status,
  closed: status === 'done',
  via: 'manual',
  ...more,
})

const [first, second, third, fourth, fifth, sixth] = workspace.issues as [Issue, Issue, Issue, Issue, Issue, Issue]

/** An issue that has blockers, labels, an agent and all other optional fields. */
export const richIssue: Issue = {
  ...first,
  status: 'in_progress',
  status_category: 'started',
  priority: 'urgent',
  assignee_type: 'agent',
  assignee_id: 'agent-1',
  project_id: 'project-3',
  parent_issue_id: second.id,
  due_date: '2026-11-14',
  labels: workspace.labels,
  blocked_by: [
    refTo(third, { status: 'in_review', closed: false }),
    refTo(fourth, { status: 'todo', closed: false, via: 'stage' }),
    refTo(fifth, { status: 'done', closed: true }),
  ],
  blocked_count: 3,
  blocking: [refTo(sixth, { status: 'todo', closed: false })],
}
/** An issue that is marked as a duplicate of `richIssue`. */
export const duplicateIssue: Issue = { ...second, status: 'cancelled', duplicate_of: richIssue }

const navigation = stillNavigation({
  pathname: `/${ws}/issues`,
  getShareableUrl: (path) => `https://larkwing.example${path}`,
})

// The gallery has no server. This fake client responds to searches and new labels. All other requests stay pending.
const answers = {
  getBaseUrl: () => location.origin,
  createLabel: (label: object) => Promise.resolve({ id: crypto.randomUUID(), ...label }),
  searchIssues: () => Promise.resolve({ issues: [] }),
  searchProjects: () => Promise.resolve({ projects: [] }),
}
const waiting = () => new Promise(() => {})
setApiInstance(
  new Proxy(answers, { get: (known, name) => Reflect.get(known, name) ?? waiting }) as unknown as ApiClient,
)

function prepareCache(): QueryClient {
  const client = fixtureCache(workspace)
  const { issues } = workspace
  client.setQueryData(issueKeys.listSorted(ws), bucketIssues([richIssue, ...issues.slice(1)]))
  client.setQueryData(issueKeys.detail(ws, richIssue.id), richIssue)
  client.setQueryData(issueKeys.detail(ws, second.id), second)
  client.setQueryData(issueKeys.childProgress(ws), { progress: [{ parent_issue_id: first.id, done: 2, total: 3 }] })
  client.setQueryData(issueKeys.duplicates(ws, richIssue.id), { duplicates: [duplicateIssue], duplicate_of: null })
  client.setQueryData(issueKeys.duplicates(ws, duplicateIssue.id), { duplicates: [], duplicate_of: richIssue })
  client.setQueryData(githubKeys.pullRequests(richIssue.id), {
    pull_requests: [
      {
        id: 'pr-1',
        number: 1284,
        title: 'One queue entry per tab',
        state: 'open',
        html_url: 'https://code.example/1284',
      },
      {
        id: 'pr-2',
        number: 1271,
        title: 'Log every dropped edit',
        state: 'merged',
        html_url: 'https://code.example/1271',
      },
    ],
  })
  client.setQueryData(agentTaskSnapshotKeys.list(ws), [
    { id: 'run-1', agent_id: 'agent-1', issue_id: richIssue.id, status: 'running', created_at: '2026-11-14T08:00:00Z' },
  ])
  return client
}

/** Provides the context that a workspace's components need, with the data of a small workspace. */
export function GalleryWorkspace({ children }: { children: ReactNode }) {
  const [client] = useState(prepareCache)
  return (
    <QueryClientProvider client={client}>
      <NavigationProvider value={navigation}>
        <WorkspaceSlugProvider slug={ws}>
          <TooltipProvider>{children}</TooltipProvider>
        </WorkspaceSlugProvider>
      </NavigationProvider>
    </QueryClientProvider>
  )
}
