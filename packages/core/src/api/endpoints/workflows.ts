import { z } from 'zod'
import type { ActorType } from '../../types/actor.ts'
import type { IssueStatus, IssueStatusCategory } from '../../types/issue.ts'
import type { Http } from '../http.ts'
import { flag, lenient, listOf, maybe, number, record, text, texts, word } from './fields.ts'
import { callsOf, onlySet, orElse, orFail } from './shapes.ts'

const IssueStatusSchema: z.ZodType<IssueStatus> = record({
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

/** Who is assigned to an issue when it enters a column. The first three types have an id. */
export interface StepHandler {
  type: 'agent' | 'squad' | 'member' | 'project_lead' | 'creator' | 'none'
  id?: string
}

const WorkflowStepSchema = record({
  status_key: z.string(),
  handler: lenient(record({ type: word<StepHandler['type']>(), id: maybe(z.string()) }), { type: 'none' }),
  instructions: text,
  next_status_key: maybe(z.string()),
  back_status_key: maybe(z.string()),
})
export type IssueWorkflowStep = z.infer<typeof WorkflowStepSchema>

/** A project's columns, and what happens when an issue enters them. */
export type IssueWorkflow = z.infer<typeof IssueWorkflowSchema>
export const IssueWorkflowSchema = record({
  id: z.string(),
  name: text,
  description: text,
  is_default: flag,
  owner_id: text,
  project_ids: texts,
  // With a status in two steps, a board would repeat its column and cards.
  steps: listOf(WorkflowStepSchema).transform((steps) =>
    steps.filter((step, index) => steps.findIndex(({ status_key }) => status_key === step.status_key) === index),
  ),
})
const IssueWorkflowListSchema = record({ workflows: z.array(IssueWorkflowSchema) })
/** A workflow with an empty id is ignored. */
const workflow = orElse(IssueWorkflowSchema, { id: '' })

/** What would happen to an issue if it were moved. */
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

/** Statuses that the project would lose with another workflow, and where their issues would move. */
export type WorkflowMappingPlan = z.infer<typeof WorkflowMappingPlanSchema>
const WorkflowMappingPlanSchema = record({
  required: listOf(record({ status_key: z.string(), issue_count: number, suggested_status_key: text })),
  unchanged: listOf(record({ status_key: z.string(), issue_count: number })),
  total_issues: number,
})
const IssueWorkflowDryRunResponseSchema = record({ plan: WorkflowMappingPlanSchema })

export interface WorkflowHandoff {
  handler: StepHandler
  instructions: string
  next_status_key?: string
  back_status_key?: string
}

/** A column: an existing status of the workspace, or a new one that is created with the workflow. */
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
  const { create, read, send } = callsOf(http)
  return {
    listIssueStatuses: () => read('GET /api/issue-statuses', statusCatalog, { isUrgent: true }),

    createIssueStatus: (data: IssueStatusInput & { name: string; category: IssueStatusCategory }) =>
      create('POST /api/issue-statuses', status, { body: data }),

    updateIssueStatus: (id: string, data: IssueStatusInput) =>
      read('PATCH /api/issue-statuses/:id', status, { id, body: data }),

    /** Fails while issues have this status. */
    archiveIssueStatus: (id: string) => read('POST /api/issue-statuses/:id/archive', status, { id }),

    /** Sends the complete new order of a category, so that a failure leaves the old one intact. */
    reorderIssueStatuses: (category: IssueStatusCategory, ids: string[], includeSystem = false) =>
      read('PATCH /api/issue-statuses/reorder', statusCatalog, {
        body: { category, ids, include_system: includeSystem },
      }),

    listIssueWorkflows: () => read('GET /api/issue-workflows', orElse(IssueWorkflowListSchema, { workflows: [] })),

    createIssueWorkflow: (data: IssueWorkflowInput) => create('POST /api/issue-workflows', workflow, { body: data }),

    updateIssueWorkflow: (id: string, data: IssueWorkflowInput) =>
      read('PATCH /api/issue-workflows/:id', workflow, { id, body: data }),

    deleteIssueWorkflow: (id: string) => send('DELETE /api/issue-workflows/:id', { id }),

    /**
     * Changes a column for all projects that use the workflow. With `copyForProjectId`, the server creates and returns
     * a copy of the workflow and changes only that project.
     */
    setWorkflowHandoff: (id: string, statusKey: string, data: WorkflowHandoff, copyForProjectId?: string) =>
      read('PUT /api/issue-workflows/{id}/handoffs/{status}', workflow, {
        id,
        status: statusKey,
        body: { ...data, copy_for_project_id: copyForProjectId || undefined },
      }),

    /** With a project id, previews moving the issue there. The status is then optional. */
    previewWorkflowHandoff: (issueId: string, toStatus?: string, projectId?: string | null) =>
      read('GET /api/issues/{id}/workflow-handoff?', orElse(WorkflowHandoffPreviewSchema, {}), {
        id: issueId,
        query: onlySet({ status: toStatus, project_id: projectId }),
      }),

    /** The instructions that the handler of an unsaved column would receive. */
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

    /** The mapping gives new statuses to issues whose current one the new workflow lacks. */
    setProjectWorkflow: (
      projectId: string,
      data: { workflow_id: string | null; status_mapping?: Record<string, string> },
    ) => send('POST /api/projects/:id/workflow', { id: projectId, body: data }),
  }
}
