import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { agentTaskSnapshotOptions } from '@quorvel/core/agents/agent-lists.ts'
import { autopilotListOptions } from '@quorvel/core/autopilots/autopilot-queries.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { issueStatusListOptions } from '@quorvel/core/issue-statuses/status-list.ts'
import { issueViewEverywhereOptions } from '@quorvel/core/issues/queries/issue-views.ts'
import { getIssuesScope } from '@quorvel/core/issues/stores/issues-scope-store.ts'
import type { WorkspacePaths } from '@quorvel/core/paths/workspace-paths.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import { runtimeListOptions } from '@quorvel/core/runtimes/runtime-list.ts'
import { skillListOptions } from '@quorvel/core/skills/skill-data.ts'
import { squadListOptions } from '@quorvel/core/squads/squad-list.ts'
import type { QueryClient } from '@tanstack/react-query'
import { prefetchIssues } from '../../issues/surface/prefetch-issues.ts'

type Warm = (cache: QueryClient, ws: string, search?: URLSearchParams) => Promise<unknown>

/**
 * Prefetches the data that each page needs first. Failures are ignored, because the page then sends the request again.
 */
const routeData = {
  inbox: (cache, ws) => cache.prefetchQuery(inboxListOptions(ws)),
  issues: (cache, ws, search) =>
    // The filters of a saved view may not be known yet.
    search?.has('view')
      ? cache.prefetchQuery(issueStatusListOptions(ws))
      : prefetchIssues(cache, ws, { type: 'workspace', actorKind: getIssuesScope('issues') }),
  myIssues: (cache, ws) => cache.prefetchQuery(issueStatusListOptions(ws)),
  views: (cache, ws) => cache.prefetchQuery(issueViewEverywhereOptions(ws)),
  projects: (cache, ws) => cache.prefetchQuery(projectListOptions(ws)),
  chat: (cache, ws) => cache.prefetchQuery(chatSessionsOptions(ws)),
  agents: (cache, ws) =>
    Promise.all([
      cache.prefetchQuery(agentListOptions(ws)),
      cache.prefetchQuery(agentTaskSnapshotOptions(ws)),
      cache.prefetchQuery(runtimeListOptions(ws)),
    ]),
  squads: (cache, ws) => cache.prefetchQuery(squadListOptions(ws)),
  runtimes: (cache, ws) => cache.prefetchQuery(runtimeListOptions(ws)),
  skills: (cache, ws) => cache.prefetchQuery(skillListOptions(ws)),
  autopilots: (cache, ws) => cache.prefetchQuery(autopilotListOptions(ws)),
} satisfies Partial<Record<keyof WorkspacePaths, Warm>>

type Route = keyof typeof routeData

const ROUTES = Object.keys(routeData) as Route[]
const GUEST_ROUTES: readonly Route[] = ['inbox', 'myIssues', 'projects']
const WARM_ON_IDLE: readonly Route[] = ['inbox', 'projects', 'agents']

/** Returns the prefetch function of each page that the user can open, by the page's path. */
export const routeDataByPath = (paths: WorkspacePaths, guest: boolean): ReadonlyMap<string, Warm> =>
  new Map((guest ? GUEST_ROUTES : ROUTES).map((route) => [paths[route](), routeData[route]]))

/** Returns the prefetch functions of the pages that are most likely to be opened next. */
export const idleRouteData = (guest: boolean): Warm[] =>
  (guest ? GUEST_ROUTES : WARM_ON_IDLE).map((route) => routeData[route])
