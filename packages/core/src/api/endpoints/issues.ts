import { isRecord } from '../../lib/is-record.ts'
import { z } from 'zod'
import type { ActorType } from '../../types/actor.ts'
import type {
  IssueTableFacets,
  IssueTableFacetsRequest,
  IssueTableGroupDescriptor,
  IssueTableGroupsPage,
  IssueTableGroupsRequest,
  IssueTablePageRequest,
  IssueTableRowsPage,
} from '../../types/issue-table.ts'
import type { Issue, IssueSubscriber } from '../../types/issue.ts'
import type { Http } from '../http.ts'
import { UnreadableAnswerError } from '../wordless-failure.ts'
import { AttachmentResponseSchema } from './attachments.ts'
import { collabTicket, collabTicketBody, type CollabTicketOptions } from './collab-ticket.ts'
import { listOf, maybe, number, record, text, textOrNull, word } from './fields.ts'
import { createWithProperties, type IssueCreateInput } from './issue-create.ts'
import { issueListQuery, type IssueListParams } from './issue-list-query.ts'
import { IssueReactionSchema, IssueSchema } from './issue-schema.ts'
import { callsOf, onlySet, orElse, orFail, orUnknown } from './shapes.ts'
import { AgentTaskSchema } from './tasks.ts'

const issueRecord = orFail(IssueSchema, 'Invalid issue response')

export const ListIssuesResponseSchema = record({
  issues: z.array(IssueSchema),
  total: number,
  /** The server repeats the filter's value here if it has applied it. */
  created_by_user_id: maybe(z.string()),
})
export type ListIssuesResponse = z.infer<typeof ListIssuesResponseSchema>
export const EMPTY_LIST_ISSUES_RESPONSE: ListIssuesResponse = { issues: [], total: 0 }

const IssuesSchema = record({ issues: z.array(IssueSchema) })

const ChildIssueProgressSchema = record({
  progress: z.array(record({ parent_issue_id: z.string(), done: number, total: number })),
})

const IssueTableRowsPageSchema: z.ZodType<IssueTableRowsPage> = record({
  rows: z.array(record({ issue: IssueSchema, direct_child_count: number })),
  total: z.number(),
  next_cursor: textOrNull,
  query_fingerprint: text,
  group_key: textOrNull,
  parent_id: textOrNull,
})
const IssueTableGroupsPageSchema: z.ZodType<IssueTableGroupsPage> = record({
  groups: z.array(
    record({ key: z.string(), count: number, value: z.custom<IssueTableGroupDescriptor['value']>(isRecord) }),
  ),
  total: z.number(),
  next_cursor: textOrNull,
})
const IssueTableFacetsSchema: z.ZodType<IssueTableFacets> = record({
  facets: z.array(
    record({
      kind: word<IssueTableFacets['facets'][number]['kind']>(),
      values: z.array(record({ key: z.string(), count: number })),
    }),
  ),
})

export interface BatchUpdateIssuesResult {
  /** The number of changed issues. */
  updated: number
  results?: { issue_id: string; identifier?: string; outcome: string; code?: string; message?: string }[]
  /** The server accepted the request, but its response was invalid, so the result is unknown. */
  unconfirmed?: true
}
const BatchUpdateIssuesResponseSchema: z.ZodType<BatchUpdateIssuesResult> = record({
  updated: z.number(),
  results: z
    .array(record({ issue_id: z.string(), outcome: text }))
    .nullish()
    .transform((results) => results ?? undefined),
})
export const UNCONFIRMED_BATCH_UPDATE: BatchUpdateIssuesResult = { updated: 0, unconfirmed: true }

/** The server changed the issues, but is too old to change their labels or properties. */
export class BatchOpsUnsupportedError extends Error {
  override readonly name = 'BatchOpsUnsupportedError'
  constructor() {
    super('This server version does not support changing labels or properties of several issues at once.')
  }
}

const IssueTriggerPreviewSchema = record({
  triggers: z.array(record({ agent_id: text })),
  total_count: number,
})

const IssueDuplicatesSchema = record({
  duplicates: listOf(IssueSchema),
  duplicate_of: z.custom<Pick<Issue, 'id' | 'identifier' | 'title' | 'status' | 'status_category'> | null>(
    (value) => value === null || isRecord(value),
  ),
})

const IssueSubscriberSchema: z.ZodType<IssueSubscriber> = record({
  issue_id: text,
  user_type: word<IssueSubscriber['user_type']>(),
  user_id: z.string(),
  reason: text,
})

/** Fields to write, and options for the write. */
export type IssueUpdate = Partial<Omit<Issue, 'id' | 'blocked_by' | 'revision'>> & {
  /** Set this to prevent the write from starting an agent run. */
  suppress_run?: boolean
  stop_previous_assignee_runs?: boolean
  enter_workflow_step?: unknown
  duplicate_of_issue_id?: string | null
  /** The texts that the edit is based on. The server refuses the write if they have changed since. */
  title_base?: string
  description_base?: string
  expected_revision?: number
  blocked_by?: string[]
  remove_blocked_by?: string[]
  attachment_ids?: string[]
}

/** The neighbours of the drop position, sent instead of a numeric position. */
export type IssueMove = Omit<IssueUpdate, 'position'> & { before_id?: string | null; after_id?: string | null }

export interface IssueTriggerPreviewParams {
  issueIds?: string[]
  isCreate?: boolean
  assigneeType?: ActorType | null
  assigneeId?: string | null
  status?: string
}

/** Either `agent_id` or `squad_id` names the creator of the issue. */
export interface QuickCreateIssueInput {
  agent_id?: string
  squad_id?: string
  prompt: string
  project_id?: string
  priority?: string
  due_date?: string
  parent_issue_id?: string
  attachment_ids?: string[]
}

export function issuesEndpoints(http: Http) {
  const { create, read, send } = callsOf(http)

  async function listIssues(params: IssueListParams): Promise<ListIssuesResponse> {
    const asked = issueListQuery(params)
    const answer = orElse(ListIssuesResponseSchema, EMPTY_LIST_ISSUES_RESPONSE)
    const page = params.ids
      ? await read('POST /api/issues/query', answer, { body: asked })
      : await read('GET /api/issues', answer, { query: asked })

    const { created_by_user_id: createdBy, ...others } = params
    if (!createdBy || page.created_by_user_id === createdBy) return page
    // An older server ignored the filter and returned the issues of all creators.
    return listIssues({ ...others, creator_id: params.creator_id || createdBy })
  }

  return {
    listIssues,

    /** Accepts an id or an identifier. An invalid response throws, because callers would cache a "not found". */
    getIssue: (id: string, options: { signal?: AbortSignal } = {}) =>
      read('GET /api/issues/:id', orFail(IssueSchema, 'GET /api/issues/:id returned a malformed issue'), {
        id,
        signal: options.signal,
      }),

    createIssue: (issue: IssueCreateInput, workspaceSlug?: string) =>
      createWithProperties(http, issue, () =>
        create('POST /api/issues', orFail(IssueSchema, ''), { body: issue, workspaceSlug }),
      ),

    /** Resolves to the agent's run, or to undefined if the response doesn't contain it. */
    quickCreateIssue: (input: QuickCreateIssueInput) =>
      create('POST /api/issues/quick-create', orUnknown(AgentTaskSchema), { body: input }),

    updateIssue: (id: string, update: IssueUpdate) => read('PATCH /api/issues/:id', issueRecord, { id, body: update }),

    moveIssue: (id: string, move: IssueMove) => read('POST /api/issues/:id/move', issueRecord, { id, body: move }),

    deleteIssue: (id: string) => send('DELETE /api/issues/:id', { id }),

    batchUpdateIssues: async (
      issueIds: string[],
      updates: IssueUpdate,
      ops: { labels?: unknown; properties?: unknown } = {},
    ): Promise<BatchUpdateIssuesResult> => {
      const answer = orElse(BatchUpdateIssuesResponseSchema, UNCONFIRMED_BATCH_UPDATE)
      const result = await read('POST /api/issues/batch-update', answer, {
        body: { issue_ids: issueIds, updates, ...onlySet({ labels: ops.labels, properties: ops.properties }) },
      }).catch((error: unknown) => {
        if (error instanceof UnreadableAnswerError) return UNCONFIRMED_BATCH_UPDATE
        throw error
      })
      if ((ops.labels || ops.properties) && !result.unconfirmed && !result.results) throw new BatchOpsUnsupportedError()
      return result
    },

    batchDeleteIssues: (issueIds: string[]) =>
      read('POST /api/issues/batch-delete', orFail(record({ deleted: z.number() }), 'Invalid batch delete response'), {
        body: { issue_ids: issueIds },
      }),

    /** The agent runs that a write would start. Changes nothing. */
    previewIssueTrigger: ({ issueIds, isCreate, assigneeType, assigneeId, status }: IssueTriggerPreviewParams) =>
      read('POST /api/issues/preview-trigger', orElse(IssueTriggerPreviewSchema, { triggers: [], total_count: 0 }), {
        readOnly: true,
        body: {
          ...(issueIds?.length && { issue_ids: issueIds }),
          ...onlySet({ is_create: isCreate, assignee_type: assigneeType, assignee_id: assigneeId, status }),
        },
      }),

    createIssueCollabTicket: (id: string, options?: CollabTicketOptions) =>
      read('POST /api/issues/:id/collab-ticket', collabTicket, { id, body: collabTicketBody(options) }),

    /** Fetches the sub-issues of several issues. The server accepts at most 200 parents in one request. */
    listChildrenByParents: (parentIds: string[]) =>
      read('GET /api/issues/children', orElse(IssuesSchema, { issues: [] }), {
        query: { parent_ids: parentIds.join(',') },
      }),

    listIssueChildren: async (id: string) =>
      (await read('GET /api/issues/:id/children', orElse(IssuesSchema, { issues: [] }), { id })).issues,

    getChildIssueProgress: () =>
      read('GET /api/issues/child-progress', orElse(ChildIssueProgressSchema, { progress: [] })),

    // Fails on an invalid response: an empty page would end a list or an export too early.
    listIssueTableRows: (request: IssueTablePageRequest) =>
      read('POST /api/issues/table/rows', orFail(IssueTableRowsPageSchema, 'Could not load the issues'), {
        body: request,
        readOnly: true,
        isUrgent: true,
      }),

    listIssueTableGroups: (request: IssueTableGroupsRequest) =>
      read('POST /api/issues/table/groups', orFail(IssueTableGroupsPageSchema, 'Could not load the groups'), {
        body: request,
        readOnly: true,
        isUrgent: true,
      }),

    listIssueTableFacets: (request: IssueTableFacetsRequest) =>
      read('POST /api/issues/table/facets', orElse(IssueTableFacetsSchema, { facets: [] }), {
        body: request,
        readOnly: true,
        isUrgent: true,
      }),

    /** The issue that this one duplicates, and its own duplicates. */
    listIssueDuplicates: (id: string) =>
      read('GET /api/issues/:id/duplicates', orElse(IssueDuplicatesSchema, { duplicates: [], duplicate_of: null }), {
        id,
      }),

    listIssueAttachments: (id: string) =>
      read('GET /api/issues/:id/attachments', orElse(z.array(AttachmentResponseSchema), []), { id }),

    /** The token usage of the issue's runs, by model or in total, in the server's own format. */
    getIssueUsage: (id: string) => read('GET /api/issues/:id/usage', orElse(record({}), {}), { id }),

    markIssueRead: (id: string, workspaceSlug?: string | null) =>
      send('POST /api/issues/:id/read', { id, workspaceSlug }),

    markIssueUnread: (id: string, workspaceSlug?: string | null) =>
      send('POST /api/issues/:id/unread', { id, workspaceSlug }),

    /** The issues that the current user is subscribed to. */
    listSubscribedIssueIds: () => read('GET /api/issues/subscribed', orElse(z.array(z.string()), [])),

    listIssueSubscribers: (id: string) =>
      read('GET /api/issues/:id/subscribers', orElse(z.array(IssueSubscriberSchema), []), { id }),

    // Without a user, the next three calls apply to the current user.
    subscribeToIssue: (id: string, userId?: string, userType?: IssueSubscriber['user_type']) =>
      send('POST /api/issues/:id/subscribers', { id, body: { user_id: userId, user_type: userType } }),

    unsubscribeFromIssue: (id: string, userId?: string, userType?: IssueSubscriber['user_type']) =>
      send('DELETE /api/issues/:id/subscribers', { id, query: { user_id: userId, user_type: userType } }),

    unsubscribeFromIssueSubtree: (id: string, userId?: string, userType?: IssueSubscriber['user_type']) =>
      send('DELETE /api/issues/:id/subtree-subscribers', { id, query: { user_id: userId, user_type: userType } }),

    addIssueReaction: (id: string, emoji: string) =>
      read('POST /api/issues/:id/reactions', orFail(IssueReactionSchema, 'Invalid reaction response'), {
        id,
        body: { emoji },
      }),

    removeIssueReaction: (id: string, emoji: string) =>
      send('DELETE /api/issues/:id/reactions', { id, query: { emoji } }),
  }
}
