import type { QueryClient, QueryKey } from '@tanstack/react-query'
import { invalidateSquadMemberStatusQueries } from '../agents/squad-member-status.ts'
import { entriesUnder } from '../cache/entries-under.ts'
import { refresh, writeEntry } from '../cache/entries.ts'
import { onInboxIssueDeleted, onInboxIssueStatusChanged } from '../inbox/cache/appliers.ts'
import { wakeupFamilies } from '../issue-wakeups/keys.ts'
import { issueKeys } from '../issues/keys.ts'
import {
  addReactionToList,
  onIssueCreated,
  onIssueDeleted,
  onIssueDuplicateMarkChanged,
  onIssueLabelsChanged,
  onIssueMetadataChanged,
  onIssuePropertiesChanged,
  onIssueUpdated,
  patchIssueReactions,
  refreshIssueUnread,
  removeReactionFromList,
} from '../issues/realtime/appliers.ts'
import { issueUnreadKeys, issueViewKeys, issueViewPrefKeys, subscribedIssueKeys } from '../issues/side-keys.ts'
import { labelKeys } from '../labels/keys.ts'
import { propertyKeys } from '../properties/keys.ts'
import type { Issue, IssueLabel, IssueReaction } from '../types/issue.ts'
import type { AgentTask } from '../types/task.ts'
import type { RealtimeFamily } from './family.ts'
import { scheduleProjectActivityRefresh } from './project-activity.ts'

interface IssueUpdated {
  issue?: Partial<Issue>
  status_changed?: boolean
  parent_changed?: boolean
  stage_changed?: boolean
  blockers_changed?: boolean
  title_changed?: boolean
  assignee_changed?: boolean
  project_changed?: boolean
  duplicate_of_issue_id?: string | null
  prev_duplicate_of_issue_id?: string | null
}

interface FacetChanged {
  issue_id?: string
  issue_revision?: number
}

/** Whether a cache key is for the runs of an issue including those of its sub-issues. */
const isSubtreeTaskList = (key: QueryKey) => key[3] === 'subtree'

export const refreshSubtreeTaskLists = (cache: QueryClient): void =>
  refresh(cache, issueKeys.tasksAll(), { only: isSubtreeTaskList })

function renameInSubtreeTaskLists(cache: QueryClient, issueId: string, title: string): void {
  const isOld = (task: AgentTask) => task.issue_id === issueId && task.issue_title !== title
  for (const { queryKey } of entriesUnder(cache, issueKeys.tasksAll()))
    if (isSubtreeTaskList(queryKey))
      writeEntry<AgentTask[]>(cache, queryKey, (tasks) =>
        tasks?.some(isOld) ? tasks.map((task) => (isOld(task) ? { ...task, issue_title: title } : task)) : tasks,
      )
}

/** Labels and properties show on how many issues they are used. */
function refreshUsage(cache: QueryClient, ws: string): void {
  refresh(cache, labelKeys.list(ws))
  refresh(cache, propertyKeys.withUsage(ws))
}

export const issueEvents: RealtimeFamily = {
  inWorkspace: (ws) => [
    issueKeys.all(ws),
    issueUnreadKeys.all(ws),
    subscribedIssueKeys.all(ws),
    issueViewKeys.all(ws),
    issueViewPrefKeys.all(ws),
    ...wakeupFamilies(ws),
  ],
  everywhere: [
    issueKeys.timelineAll(),
    issueKeys.subscribersAll(),
    issueKeys.usageAll(),
    issueKeys.attachmentsAll(),
    issueKeys.tasksAll(),
  ],

  attach(sync) {
    const { cache } = sync
    return {
      inBurst: {
        'issue:created': ({ issue }: { issue?: Issue }, { ws }) => {
          if (!ws || !issue?.id) return
          onIssueCreated(cache, ws, issue)
          refreshUsage(cache, ws)
          if (issue.project_id) scheduleProjectActivityRefresh(sync, ws)
        },

        'issue:updated': (event: IssueUpdated, { ws }) => {
          const { issue = {}, assignee_changed, status_changed, project_changed } = event
          const { id, title, status } = issue
          if (ws && (status_changed || event.parent_changed || event.stage_changed || event.blockers_changed))
            refresh(cache, issueKeys.all(ws))
          if (!id) return
          if (event.parent_changed) refreshSubtreeTaskLists(cache)
          else if (event.title_changed && title !== undefined) renameInSubtreeTaskLists(cache, id, title)
          if (assignee_changed) refresh(cache, issueKeys.subscribers(id))
          if (!ws) return
          onIssueUpdated(
            cache,
            ws,
            { ...issue, id },
            { assigneeChanged: assignee_changed, statusChanged: status_changed, projectChanged: project_changed },
          )
          scheduleProjectActivityRefresh(sync, ws)
          onIssueDuplicateMarkChanged(cache, ws, id, event.duplicate_of_issue_id, event.prev_duplicate_of_issue_id)
          if (status) onInboxIssueStatusChanged(cache, ws, id, status)
        },

        'issue:deleted': async ({ issue_id }: FacetChanged, { ws }) => {
          if (!issue_id) return
          refreshSubtreeTaskLists(cache)
          if (!ws) return
          onIssueDeleted(cache, ws, issue_id)
          scheduleProjectActivityRefresh(sync, ws)
          refresh(cache, issueKeys.all(ws))
          refreshUsage(cache, ws)
          await onInboxIssueDeleted(cache, ws, issue_id)
        },

        'issue:*': (_event, { ws }) => {
          if (ws) invalidateSquadMemberStatusQueries(cache, ws)
        },

        'issue_properties:changed': (
          { issue_id, issue_revision, properties }: FacetChanged & Pick<Issue, 'properties'>,
          { ws },
        ) => {
          if (!ws || !issue_id) return
          onIssuePropertiesChanged(cache, ws, issue_id, properties ?? {}, issue_revision)
          scheduleProjectActivityRefresh(sync, ws)
          refreshUsage(cache, ws)
        },

        'issue_metadata:changed': (
          { issue_id, issue_revision, metadata }: FacetChanged & Pick<Issue, 'metadata'>,
          { ws },
        ) => {
          if (ws && issue_id) onIssueMetadataChanged(cache, ws, issue_id, metadata ?? {}, issue_revision)
        },

        'issue_labels:changed': (
          { issue_id, issue_revision, labels }: FacetChanged & { labels?: IssueLabel[] },
          { ws },
        ) => {
          if (!ws || !issue_id) return
          onIssueLabelsChanged(cache, ws, issue_id, labels ?? [], issue_revision)
          refreshUsage(cache, ws)
        },

        'issue_reaction:added': (
          { issue_id, issue_revision, reaction }: FacetChanged & { reaction?: IssueReaction },
          { ws },
        ) => {
          if (ws && issue_id && reaction?.id)
            patchIssueReactions(cache, ws, issue_id, (held) => addReactionToList(held, reaction), issue_revision)
        },

        'issue_reaction:removed': ({ issue_id, issue_revision, ...reaction }: FacetChanged & IssueReaction, { ws }) => {
          if (ws && issue_id)
            patchIssueReactions(cache, ws, issue_id, (held) => removeReactionFromList(held, reaction), issue_revision)
        },

        'issue_attachments:changed': ({ issue_id }: FacetChanged) => {
          if (issue_id) refresh(cache, issueKeys.attachments(issue_id))
        },

        'issue_unread:changed': (_event, { ws }) => {
          if (ws) refreshIssueUnread(cache, ws)
        },
      },
    }
  },
}
