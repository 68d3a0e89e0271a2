/*
 * Translates events about agents and their runs into cache updates. The start of a run is written
 * directly into the task snapshot, while the burst handlers refetch the lists and counts that a
 * run can change. Queries that depend on who is working share one delayed refresh for each
 * workspace, which both task and agent events request. The keys in `inWorkspace` are those to
 * refetch when events of a workspace may have been missed.
 */
import type { QueryClient, QueryKey } from '@tanstack/react-query'
import {
  agentActivityKeys,
  agentRunCountsKeys,
  agentTasksKeys,
  agentTaskSnapshotKeys,
  taskContextReceiptKeys,
  workspaceWorkingAgentsKeys,
} from '../agents/keys.ts'
import { moveTaskInSnapshot } from '../agents/agent-lists.ts'
import { invalidateSquadMemberStatusQueries, squadMemberStatusKeys } from '../agents/squad-member-status.ts'
import { refresh } from '../cache/entries.ts'
import { docKeys } from '../docs/doc-data.ts'
import { issueKeys } from '../issues/keys.ts'
import type { IssueTableFacetsRequest, IssueTableQuery } from '../types/issue-table.ts'
import type { AgentTaskStatus } from '../types/task.ts'
import { workspaceKeys } from '../workspace/keys.ts'
import type { Handler, RealtimeFamily, Sync } from './family.ts'
import { refreshSubtreeTaskLists } from './issue-events.ts'

type Filters = Partial<IssueTableQuery['filters']> | undefined

/**
 * The two flags count only when true, but a list of issue ids counts even when it is empty. So `{
 * working_only: false }` gives false, and `{ working_issue_ids: [] }` gives true.
 */
const filtersByWorkingAgents = (filters: Filters) =>
  filters?.working_only === true || filters?.idle_only === true || filters?.working_issue_ids !== undefined

/** Whether a table query depends on which agents are working. */
function dependsOnWorkingAgents([, , , kind, request]: QueryKey): boolean {
  // The fifth part of a facets key is a request that contains the query, while in other table keys
  // it is the query itself. Wrapping the latter gives both the same shape, and a missing request
  // becomes an empty object.
  const { facets, query } = ((kind === 'facets' ? request : { query: request }) ??
    {}) as Partial<IssueTableFacetsRequest>
  // A facets request without such a filter still depends on working agents if it counts them.
  return filtersByWorkingAgents(query?.filters) || facets?.some((facet) => facet.kind === 'working_agents') === true
}

const isSidebarOfWorkingAgents = (key: QueryKey) =>
  filtersByWorkingAgents((key[4] as { table?: { filters?: Filters } } | undefined)?.table?.filters)

/** Refetches everything that shows or counts working agents. */
export function refreshWorkingAgentQueries(cache: QueryClient, ws: string): void {
  refresh(cache, workspaceWorkingAgentsKeys.all(ws))
  refresh(cache, agentTaskSnapshotKeys.all(ws))
  // Without the condition, every refresh would refetch all issue tables of the workspace,
  // including those that no run can change.
  refresh(cache, issueKeys.tableAll(ws), { only: dependsOnWorkingAgents })
  refresh(cache, issueKeys.sidebarAll(ws), { only: isSidebarOfWorkingAgents })
}

/** At most once a second, because agents start and stop frequently. */
const scheduleWorkingAgentRefresh = ({ cache, later }: Sync, ws: string) =>
  later(`working agents ${ws}`, { wait: 1000, longest: 1000 }, () => refreshWorkingAgentQueries(cache, ws))

/**
 * An event may name a document, an issue or neither. The document is checked first, so the issue
 * id is ignored when both are present.
 */
interface RunChanged {
  issue_id?: string
  doc_id?: string
}

/** Agents, and their runs on issues and documents. */
export const runEvents: RealtimeFamily = {
  inWorkspace: (ws) => [
    agentTaskSnapshotKeys.all(ws),
    workspaceWorkingAgentsKeys.all(ws),
    agentActivityKeys.all(ws),
    agentRunCountsKeys.all(ws),
    agentTasksKeys.all(ws),
    taskContextReceiptKeys.all(ws),
    squadMemberStatusKeys.all(ws),
  ],

  attach(sync) {
    const { cache } = sync
    const movesTo =
      (status: AgentTaskStatus): Handler =>
      ({ task_id }: { task_id?: string }, { ws }) => {
        // Without a workspace or task id, nothing is written, and the change appears only with the
        // refetch.
        if (ws && task_id) moveTaskInSnapshot(cache, ws, task_id, status)
      }
    return {
      // Only the start of a run is written to the cache. Its end is refetched from the server.
      atOnce: {
        'task:dispatch': movesTo('dispatched'),
        'task:running': movesTo('running'),
        'task:waiting_local_directory': movesTo('waiting_local_directory'),
      },
      inBurst: {
        'task:*': ({ issue_id, doc_id }: RunChanged, { ws, type }) => {
          // A progress event skips the task lists, usage and working agents, but continues to the
          // refreshes after this block.
          if (type !== 'task:progress') {
            if (doc_id) {
              // The key of a document's tasks needs the workspace, unlike the issue keys below,
              // which work without one.
              if (ws) refresh(cache, docKeys.tasks(ws, doc_id))
            } else if (issue_id) {
              refresh(cache, issueKeys.tasks(issue_id))
              refresh(cache, issueKeys.usage(issue_id))
              refreshSubtreeTaskLists(cache)
            } else {
              // The event doesn't say where the run belongs, so the tasks and usage of all issues
              // are refetched.
              refresh(cache, issueKeys.tasksAll())
              refresh(cache, issueKeys.usageAll())
            }
            if (ws) scheduleWorkingAgentRefresh(sync, ws)
          }
          // The remaining work needs a workspace. The issue refreshes above have already happened
          // by then.
          if (!ws) return
          refresh(cache, agentActivityKeys.last30d(ws))
          refresh(cache, agentRunCountsKeys.last30d(ws))
          refresh(cache, agentTasksKeys.all(ws))
          invalidateSquadMemberStatusQueries(cache, ws)
          refresh(cache, issueKeys.commentTriggerPreviewAll())
        },
        'agent:*': (_event, { ws }) => {
          if (!ws) return
          refresh(cache, workspaceKeys.agents(ws))
          refresh(cache, workspaceKeys.agentDetails(ws))
          // A changed agent can also alter the working lists, so it requests the same delayed
          // refresh as a run. The shared name lets a mixture of both events end in one refresh.
          scheduleWorkingAgentRefresh(sync, ws)
        },
      },
    }
  },
}
