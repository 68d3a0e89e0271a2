import type { QueryKey } from '@tanstack/react-query'

type Segment = Readonly<Record<string, unknown>>

/**
 * The names of every cached issue record. Writers address families by prefix, and some code reads segments by their place:
 * the order is a contract. Entries that need no workspace rely on issue ids being unique everywhere.
 */
export const issueKeys = {
  all: (ws: string) => ['issues', ws] as const,
  list: (ws: string) => ['issues', ws, 'list'] as const,
  listSorted: (ws: string, sort: Segment = {}) => ['issues', ws, 'list', sort] as const,
  flatAll: (ws: string) => ['issues', ws, 'flat'] as const,
  flat: (ws: string, scope: unknown, filter: Segment, sort: Segment = {}) =>
    ['issues', ws, 'flat', scope, filter, sort] as const,
  flatExport: (ws: string, scope: unknown, filter: Segment, sort: Segment = {}) =>
    ['issues', ws, 'flat', 'export', scope, filter, sort] as const,
  tableAll: (ws: string) => ['issues', ws, 'table-query'] as const,
  tableGroups: (ws: string, query: unknown, group: unknown) =>
    ['issues', ws, 'table-query', 'groups', query, group] as const,
  tableFacets: (ws: string, request: unknown) => ['issues', ws, 'table-query', 'facets', request] as const,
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
  myAll: (ws: string) => ['issues', ws, 'my'] as const,
  myList: (ws: string, scope: unknown, filter: Segment) => ['issues', ws, 'my', scope, filter] as const,
  myListSorted: (ws: string, scope: unknown, filter: Segment, sort: Segment = {}) =>
    ['issues', ws, 'my', scope, filter, sort] as const,
  myAssigneeGroupsAll: (ws: string) => ['issues', ws, 'my', 'assignee-groups'] as const,
  myAssigneeGroups: (ws: string, scope: unknown, filter: Segment) =>
    ['issues', ws, 'my', 'assignee-groups', scope, filter] as const,
  projectGanttAll: (ws: string) => ['issues', ws, 'project-gantt'] as const,
  projectGantt: (ws: string, projectId: string, assigneeTypes: readonly string[] | null = null) =>
    ['issues', ws, 'project-gantt', projectId, assigneeTypes] as const,
  sidebarAll: (ws: string) => ['issues', ws, 'sidebar'] as const,
  sidebar: (ws: string, source: string, request: unknown, limit: number) =>
    ['issues', ws, 'sidebar', source, request, limit] as const,
  detail: (ws: string, id: string) => ['issues', ws, 'detail', id] as const,
  identifier: (ws: string, identifier: string) => ['issues', ws, 'identifier', identifier] as const,
  duplicatesAll: (ws: string) => ['issues', ws, 'duplicates'] as const,
  duplicates: (ws: string, id: string) => ['issues', ws, 'duplicates', id] as const,
  childrenAll: (ws: string) => ['issues', ws, 'children'] as const,
  children: (ws: string, parentId: string) => ['issues', ws, 'children', parentId] as const,
  childrenByParentsAll: (ws: string) => ['issues', ws, 'children-by-parents'] as const,
  childrenByParents: (ws: string, parentIds: readonly string[]) =>
    ['issues', ws, 'children-by-parents', parentIds] as const,
  childProgress: (ws: string) => ['issues', ws, 'child-progress'] as const,
  environmentsAll: (ws: string) => ['issues', ws, 'environments'] as const,
  environments: (ws: string, issueId: string) => ['issues', ws, 'environments', issueId] as const,

  timelineAll: () => ['issues', 'timeline'] as const,
  timeline: (issueId: string) => ['issues', 'timeline', issueId] as const,
  commentThread: (issueId: string, commentId: string) => ['issues', 'timeline', issueId, 'thread', commentId] as const,
  commentTriggerPreviewAll: () => ['issues', 'comment-trigger-preview'] as const,
  commentTriggerPreview: (issueId: string) => ['issues', 'comment-trigger-preview', issueId] as const,
  issueTriggerPreviewAll: () => ['issues', 'issue-trigger-preview'] as const,
  issueTriggerPreview: (signature: string) => ['issues', 'issue-trigger-preview', signature] as const,
  subscribersAll: () => ['issues', 'subscribers'] as const,
  subscribers: (issueId: string) => ['issues', 'subscribers', issueId] as const,
  usageAll: () => ['issues', 'usage'] as const,
  usage: (issueId: string) => ['issues', 'usage', issueId] as const,
  attachmentsAll: () => ['issues', 'attachments'] as const,
  attachments: (issueId: string) => ['issues', 'attachments', issueId] as const,
  tasksAll: () => ['issues', 'tasks'] as const,
  tasks: (issueId: string) => ['issues', 'tasks', issueId] as const,
  subtreeTasks: (issueId: string) => ['issues', 'tasks', issueId, 'subtree'] as const,

  /** Outside the family on purpose: it survives every refresh of issues. */
  sourceContextPreview: (ws: string, anchorCommentId: string) =>
    ['source-context', 'preview', ws, anchorCommentId] as const,
} satisfies Record<string, (...args: never[]) => QueryKey>

const ISSUE_WRITE = 'issue-write'
/** Carried by running issue writes, so that the inbox can wait for them. */
export const issueWriteMutationKey = (ws: string) => [ISSUE_WRITE, ws] as const
/** Carried by running writes of single custom properties. */
export const issuePropertiesMutationKey = (ws: string) => ['issue-properties', ws] as const

/** Names of the sidebar's lists of one project's issues, and of those without a project. */
export const projectSidebarSource = (projectId: string): string => `project:${projectId}`
export const NO_PROJECT_SIDEBAR_SOURCE = 'project:none'
