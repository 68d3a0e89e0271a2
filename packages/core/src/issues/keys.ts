/*
 * Builds the keys under which TanStack Query caches issue data and tracks issue writes. Most query
 * keys run from general to specific: a fixed word, the workspace if there is one, the kind of
 * data, then its parameters. Query can match keys by prefix, so a short key addresses all the
 * longer ones that start with it, and a write can refresh a kind of data without knowing the
 * parameters in use.
 */
import type { QueryKey } from '@tanstack/react-query'

type Segment = Readonly<Record<string, unknown>>

/**
 * Cache keys of all issue records. Writes invalidate them by prefix, and some code reads segments by index, so their
 * order must not change. Entries without a workspace rely on issue ids being globally unique.
 */
export const issueKeys = {
  // Covers the keys that have the workspace in second place. Keys such as `timeline` have their
  // kind there instead, so invalidating this doesn't reach them and they need a call of their own.
  all: (ws: string) => ['issues', ws] as const,
  list: (ws: string) => ['issues', ws, 'list'] as const,
  // Without a sort, the key still ends in `{}`, so it is a different entry from `list`, which
  // serves as the prefix of all sort orders.
  listSorted: (ws: string, sort: Segment = {}) => ['issues', ws, 'list', sort] as const,
  flatAll: (ws: string) => ['issues', ws, 'flat'] as const,
  flat: (ws: string, scope: unknown, filter: Segment, sort: Segment = {}) =>
    ['issues', ws, 'flat', scope, filter, sort] as const,
  // The additional segment keeps exports apart from `flat` entries with the same scope, filter and
  // sort. `flatAll` covers both, so code that updates entries under it meets exports too.
  flatExport: (ws: string, scope: unknown, filter: Segment, sort: Segment = {}) =>
    ['issues', ws, 'flat', 'export', scope, filter, sort] as const,
  tableAll: (ws: string) => ['issues', ws, 'table-query'] as const,
  tableGroups: (ws: string, query: unknown, group: unknown) =>
    ['issues', ws, 'table-query', 'groups', query, group] as const,
  tableFacets: (ws: string, request: unknown) => ['issues', ws, 'table-query', 'facets', request] as const,
  // A missing group or parent is null and keeps its place. With group key null, hierarchy true and
  // parent 'p', the key ends in null, { hierarchy: true, parentId: 'p' }.
  tableRows: (
    ws: string,
    query: unknown,
    group: unknown,
    groupKey: string | null,
    hierarchy: boolean,
    parentId: string | null,
  ) => ['issues', ws, 'table-query', 'rows', query, group, groupKey, { hierarchy, parentId }] as const,
  assigneeGroupsAll: (ws: string) => ['issues', ws, 'assignee-groups'] as const,
  assigneeGroups: (ws: string, filter: Segment) => ['issues', ws, 'assignee-groups', filter] as const,
  // Covers the assignee groups below as well as the lists, since both have 'my' in third place.
  myAll: (ws: string) => ['issues', ws, 'my'] as const,
  // Also the prefix of `myListSorted` with the same scope and filter, so invalidating it by prefix
  // reaches every sort order.
  myList: (ws: string, scope: unknown, filter: Segment) => ['issues', ws, 'my', scope, filter] as const,
  myListSorted: (ws: string, scope: unknown, filter: Segment, sort: Segment = {}) =>
    ['issues', ws, 'my', scope, filter, sort] as const,
  myAssigneeGroupsAll: (ws: string) => ['issues', ws, 'my', 'assignee-groups'] as const,
  myAssigneeGroups: (ws: string, scope: unknown, filter: Segment) =>
    ['issues', ws, 'my', 'assignee-groups', scope, filter] as const,
  projectGanttAll: (ws: string) => ['issues', ws, 'project-gantt'] as const,
  // The order of the types is part of the key: the same types in another order make a separate
  // entry. Null keeps the key's length the same when no types are given.
  projectGantt: (ws: string, projectId: string, assigneeTypes: readonly string[] | null = null) =>
    ['issues', ws, 'project-gantt', projectId, assigneeTypes] as const,
  sidebarAll: (ws: string) => ['issues', ws, 'sidebar'] as const,
  sidebar: (ws: string, source: string, request: unknown, limit: number) =>
    ['issues', ws, 'sidebar', source, request, limit] as const,
  detail: (ws: string, id: string) => ['issues', ws, 'detail', id] as const,
  identifier: (ws: string, identifier: string) => ['issues', ws, 'identifier', identifier] as const,
  duplicatesAll: (ws: string) => ['issues', ws, 'duplicates'] as const,
  duplicates: (ws: string, id: string) => ['issues', ws, 'duplicates', id] as const,
  // Segments are compared whole, so this doesn't cover 'children-by-parents'. A change to children
  // that concerns both has to address both prefixes.
  childrenAll: (ws: string) => ['issues', ws, 'children'] as const,
  children: (ws: string, parentId: string) => ['issues', ws, 'children', parentId] as const,
  childrenByParentsAll: (ws: string) => ['issues', ws, 'children-by-parents'] as const,
  // The order of the ids matters: ['a', 'b'] and ['b', 'a'] are two entries.
  childrenByParents: (ws: string, parentIds: readonly string[]) =>
    ['issues', ws, 'children-by-parents', parentIds] as const,
  childProgress: (ws: string) => ['issues', ws, 'child-progress'] as const,
  environmentsAll: (ws: string) => ['issues', ws, 'environments'] as const,
  environments: (ws: string, issueId: string) => ['issues', ws, 'environments', issueId] as const,

  timelineAll: () => ['issues', 'timeline'] as const,
  timeline: (issueId: string) => ['issues', 'timeline', issueId] as const,
  // Lies under the issue's timeline, so refreshing `timeline` for the issue refreshes its threads
  // too.
  commentThread: (issueId: string, commentId: string) => ['issues', 'timeline', issueId, 'thread', commentId] as const,
  commentTriggerPreviewAll: () => ['issues', 'comment-trigger-preview'] as const,
  commentTriggerPreview: (issueId: string) => ['issues', 'comment-trigger-preview', issueId] as const,
  issueTriggerPreviewAll: () => ['issues', 'issue-trigger-preview'] as const,
  // Identified by a signature and not by an issue id, so a write that knows only the issue has to
  // use the prefix above.
  issueTriggerPreview: (signature: string) => ['issues', 'issue-trigger-preview', signature] as const,
  subscribersAll: () => ['issues', 'subscribers'] as const,
  subscribers: (issueId: string) => ['issues', 'subscribers', issueId] as const,
  usageAll: () => ['issues', 'usage'] as const,
  usage: (issueId: string) => ['issues', 'usage', issueId] as const,
  attachmentsAll: () => ['issues', 'attachments'] as const,
  attachments: (issueId: string) => ['issues', 'attachments', issueId] as const,
  tasksAll: () => ['issues', 'tasks'] as const,
  tasks: (issueId: string) => ['issues', 'tasks', issueId] as const,
  // Lies under `tasks` of the same issue and is invalidated with it. Code that writes task data by
  // prefix therefore reaches this entry as well.
  subtreeTasks: (issueId: string) => ['issues', 'tasks', issueId, 'subtree'] as const,

  /** Not under the prefix of issues, so that refreshing them doesn't refetch it. */
  sourceContextPreview: (ws: string, anchorCommentId: string) =>
    ['source-context', 'preview', ws, anchorCommentId] as const,
} satisfies Record<string, (...args: never[]) => QueryKey>

const ISSUE_WRITE = 'issue-write'
/** The mutation key of issue writes. The inbox waits for them before it refetches. */
export const issueWriteMutationKey = (ws: string) => [ISSUE_WRITE, ws] as const
/** The mutation key for writes of single custom properties. */
export const issuePropertiesMutationKey = (ws: string) => ['issue-properties', ws] as const

/** The `source` of the sidebar's list for one project, or for issues without a project. */
export const projectSidebarSource = (projectId: string): string => `project:${projectId}`
/**
 * Equals `projectSidebarSource('none')`, so it relies on no project having the id 'none'.
 */
export const NO_PROJECT_SIDEBAR_SOURCE = 'project:none'
