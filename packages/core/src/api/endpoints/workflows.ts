import { z } from 'zod'
import type { ActorType } from '../../types/actor.ts'
import type { IssueStatus, IssueStatusCategory } from '../../types/issue.ts'
import type { Http } from '../http.ts'
import { flag, lenient, listOf, maybe, number, record, text, texts, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail } from './shapes.ts'

export const IssueStatusSchema: z.ZodType<IssueStatus> = record({
  id: z.string(),
  key: z.string(),
  name: text,
  category: lenient(word<IssueStatusCategory>(), 'unstarted'),
  is_system: flag,
  position: number,
})
export const ListIssueStatusesResponseSchema = record({ statuses: z.array(IssueStatusSchema), total: number })
const statusCatalog = orElse(ListIssueStatusesResponseSchema, { statuses: [] })
const status = orFail(IssueStatusSchema, 'Invalid issue status response')

/** Who an issue is handed to when it enters a column. The first three are named by an id. */
export interface WorkflowHandler {
  type: 'agent' | 'squad' | 'member' | 'project_lead' | 'creator' | 'none'
  id?: string
}

const WorkflowStepSchema = record({
  status_key: z.string(),
  handler: lenient(record({ type: word<WorkflowHandler['type']>(), id: maybe(z.string()) }), { type: 'none' }),
  instructions: text,
  next_status_key: maybe(z.string()),
  back_status_key: maybe(z.string()),
})
export type IssueWorkflowStep = z.infer<typeof WorkflowStepSchema>

/** The columns that a project's issues go through, and what happens in each. */
export type IssueWorkflow = z.infer<typeof IssueWorkflowSchema>
export const IssueWorkflowSchema = record({
  id: z.string(),
  name: text,
  description: text,
  is_default: flag,
  owner_id: text,
  project_ids: texts,
  steps: listOf(WorkflowStepSchema),
})
const IssueWorkflowListSchema = record({ workflows: z.array(IssueWorkflowSchema) })
/** Without an id there is nothing to apply. */
const workflow = orElse(IssueWorkflowSchema, { id: '' })

/** What would become of one issue that is moved. */
export type WorkflowHandoffPreview = z.infer<typeof WorkflowHandoffPreviewSchema>
export const WorkflowHandoffPreviewSchema = record({
  handoff: flag,
  from_status: text,
  to_status: text,
  workflow_name: text,
  handler_type: lenient(word<ActorType | ''>(), ''),
  handler_id: text,
  previous_assignee_type: lenient(word<ActorType | ''>(), ''),
  previous_assignee_id: text,
  previous_runs: listOf(record({ status: text, started_at: text })),
  brief: text,
})

/** Which statuses a project's issues would lose with another workflow, and where they would go. */
export type WorkflowMappingPlan = z.infer<typeof WorkflowMappingPlanSchema>
export const WorkflowMappingPlanSchema = record({
  required: listOf(record({ status_key: z.string(), issue_count: number, suggested_status_key: text })),
  unchanged: listOf(record({ status_key: z.string(), issue_count: number })),
  total_issues: number,
})
const IssueWorkflowDryRunResponseSchema = record({ plan: WorkflowMappingPlanSchema })

export interface WorkflowHandoff {
  handler: WorkflowHandler
  instructions: string
  next_status_key?: string
  back_status_key?: string
}

/** A column: a status of the workspace, or one that is created with the workflow. */
export type WorkflowStepInput = Partial<WorkflowHandoff> &
  ({ status_key: string } | { new_status: { name: string; category?: IssueStatusCategory } })

export interface IssueWorkflowInput {
  name?: string
  description?: string
  steps?: WorkflowStepInput[]
  status_mapping?: Record<string, string>
}

export type IssueStatusInput = Partial<Pick<IssueStatus, 'name' | 'description' | 'color' | 'icon'>>

export function workflowsEndpoints(http: Http) {
  const { read, send } = callsOf(http)
  return {
    listIssueStatuses: () => read('GET /api/issue-statuses', statusCatalog),

    createIssueStatus: (data: IssueStatusInput & { name: string; category: IssueStatusCategory }) =>
      read('POST /api/issue-statuses', status, { body: data }),

    updateIssueStatus: (id: string, data: IssueStatusInput) =>
      read('PATCH /api/issue-statuses/:id', status, { id, body: data }),

    /** Refused while issues have it. */
    archiveIssueStatus: (id: string) => read('POST /api/issue-statuses/:id/archive', status, { id }),

    /** Takes the whole new order of a category, so that a refusal leaves none of it changed. */
    reorderIssueStatuses: (category: IssueStatusCategory, ids: string[], includeSystem = false) =>
      read('PATCH /api/issue-statuses/reorder', statusCatalog, {
        body: { category, ids, include_system: includeSystem },
      }),

    listIssueWorkflows: () => read('GET /api/issue-workflows', orElse(IssueWorkflowListSchema, { workflows: [] })),

    createIssueWorkflow: (data: IssueWorkflowInput) => read('POST /api/issue-workflows', workflow, { body: data }),

    updateIssueWorkflow: (id: string, data: IssueWorkflowInput) =>
      read('PATCH /api/issue-workflows/:id', workflow, { id, body: data }),

    deleteIssueWorkflow: (id: string) => send('DELETE /api/issue-workflows/:id', { id }),

    /**
     * Changes a column for every project of the workflow. With `copyForProjectId` only that project changes: it goes on with a
     * copy of the workflow, which is answered.
     */
    setWorkflowHandoff: (id: string, statusKey: string, data: WorkflowHandoff, copyForProjectId?: string) =>
      read('PUT /api/issue-workflows/{id}/handoffs/{status}', workflow, {
        id,
        status: statusKey,
        body: { ...data, copy_for_project_id: copyForProjectId || undefined },
      }),

    /** With a project, the issue is moved there, and the status may be left out. */
    previewWorkflowHandoff: (issueId: string, toStatus?: string, projectId?: string | null) =>
      read('GET /api/issues/{id}/workflow-handoff?', orElse(WorkflowHandoffPreviewSchema, {}), {
        id: issueId,
        query: onlySet({ status: toStatus, project_id: projectId }),
      }),

    /** The text that the handler of an unsaved column would be given. */
    previewWorkflowBrief: async (id: string, data: WorkflowHandoff & { status_key: string; project_id?: string }) => {
      const answer = orFail(z.union([z.string(), record({ brief: z.string() })]), 'Invalid workflow brief response')
      const brief = await read('POST /api/issue-workflows/:id/brief-preview', answer, {
        id,
        body: data,
        readOnly: true,
      })
      return typeof brief === 'string' ? brief : brief.brief
    },

    dryRunProjectWorkflow: (projectId: string, workflowId: string | null) =>
      read('POST /api/projects/{id}/workflow', orElse(IssueWorkflowDryRunResponseSchema, { plan: {} }), {
        id: projectId,
        body: { workflow_id: workflowId, dry_run: true },
        readOnly: true,
        label: 'POST /api/projects/{id}/workflow (dry run)',
      }),

    /** The mapping moves the issues whose status the new workflow lacks. */
    setProjectWorkflow: (
      projectId: string,
      data: { workflow_id: string | null; status_mapping?: Record<string, string> },
    ) => send('POST /api/projects/:id/workflow', { id: projectId, body: data }),
  }
}
