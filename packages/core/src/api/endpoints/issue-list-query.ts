/*
 * Flattens the filters of an issue list into string parameters. Small helpers first reduce flags,
 * lists, actor references and objects to text or to a value that counts as not given. `onlySet`
 * then selects the entries to send, the remaining values become strings, and `ids` is added last.
 * `listIssues` sends the result as a query, or as a request body when `ids` is given.
 */
import type { ActorRef } from '../../types/actor.ts'
import { onlySet } from './shapes.ts'

/** Filters and sort order for a list of issues. */
export interface IssueListParams {
  blocked?: boolean
  limit?: number
  offset?: number
  workspace_id?: string
  q?: string
  status?: string
  statuses?: string[]
  status_category?: string
  status_categories?: string[]
  priority?: string
  priorities?: string[]
  assignee_id?: string
  assignee_ids?: string[]
  assignee_types?: string[]
  creator_id?: string
  /** Matches issues that this member created, or that an agent created for them. */
  created_by_user_id?: string
  project_id?: string
  assignee_filters?: ActorRef[]
  include_no_assignee?: boolean
  creator_filters?: ActorRef[]
  project_ids?: string[]
  include_no_project?: boolean
  label_ids?: string[]
  top_level_only?: boolean
  /** Limits the result to issues with these ids. An empty list matches nothing. */
  ids?: string[]
  involves_user_id?: string
  metadata?: Record<string, unknown>
  properties?: Record<string, unknown>
  open_only?: boolean
  scheduled?: boolean
  date_field?: string
  date_start?: string
  date_end?: string
  /**
   * Sent as `sort`, and `sort_direction` as `direction`. The other fields keep their names.
   */
  sort_by?: string
  sort_direction?: 'asc' | 'desc'
}

/**
 * Only true becomes text. False and undefined are returned as they are.
 */
const yes = (flag?: boolean) => flag && 'true'
/**
 * Values are joined unescaped, so they must not contain a comma: ['a', 'b'] gives 'a,b'.
 */
const list = (values?: string[]) => values?.join(',')
/**
 * An actor of type 'member' with id '7' becomes 'member:7'.
 */
const actors = (refs?: ActorRef[]) => list(refs?.map(({ type, id }) => `${type}:${id}`))
/**
 * An empty object gives false instead of the text '{}'.
 */
const json = (values?: Record<string, unknown>) => values && Object.keys(values).length > 0 && JSON.stringify(values)

/** The parameters as strings, for a query or a request body. */
export function issueListQuery(params: IssueListParams): Record<string, string> {
  const given = onlySet({
    blocked: yes(params.blocked),
    limit: params.limit,
    offset: params.offset,
    workspace_id: params.workspace_id,
    q: params.q?.trim(),
    status: params.status,
    statuses: list(params.statuses),
    status_category: params.status_category,
    status_categories: list(params.status_categories),
    priority: params.priority,
    priorities: list(params.priorities),
    assignee_id: params.assignee_id,
    assignee_ids: list(params.assignee_ids),
    assignee_types: list(params.assignee_types),
    creator_id: params.creator_id,
    created_by_user_id: params.created_by_user_id,
    project_id: params.project_id,
    assignee_filters: actors(params.assignee_filters),
    include_no_assignee: yes(params.include_no_assignee),
    creator_filters: actors(params.creator_filters),
    project_ids: list(params.project_ids),
    include_no_project: yes(params.include_no_project),
    label_ids: list(params.label_ids),
    top_level_only: yes(params.top_level_only),
    involves_user_id: params.involves_user_id,
    metadata: json(params.metadata),
    properties: json(params.properties),
    open_only: yes(params.open_only),
    scheduled: yes(params.scheduled),
    date_field: params.date_field,
    date_start: params.date_start,
    date_end: params.date_end,
    sort: params.sort_by,
    direction: params.sort_direction,
  })
  // Numbers become text here, so a limit of 50 is sent as '50'.
  const texts = Object.fromEntries(Object.entries(given).map(([key, value]) => [key, String(value)]))
  // Added after `onlySet`, so that an empty list still produces an `ids` key. Without the key, the
  // request would look unrestricted.
  return params.ids ? { ...texts, ids: params.ids.join(',') } : texts
}
