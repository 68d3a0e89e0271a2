/*
 * Manages the workflows of issues, whose steps are the columns of a board, each with a status and
 * a handoff to whoever handles it. Requests are read by `readSteps` and `readHandoff`, and each
 * change is saved in one commit with what depends on it: new statuses, moved issues and the
 * projects that use the workflow. When columns go away, `planMapping` tells which statuses need a
 * new place and `applyMapping` moves their issues. The two preview routes and a dry run answer
 * from the same functions without saving.
 */
import type { IssueWorkflowStep, WorkflowHandoff, WorkflowMappingPlan } from '@quorvel/core/api/endpoints/workflows.ts'
import type { IssueStatusCategory } from '@quorvel/core/types/issue.ts'
import { atLeast, type WorkspaceCall } from '../engine/call.ts'
import { flag, type Fields, list, oneOf, optional, readFields, record, text } from '../engine/fields.ts'
import { findHere } from '../engine/find-here.ts'
import { forbidden, refuse } from '../engine/refusal.ts'
import { forMembers, inWorkspace } from '../engine/routes.ts'
import { change, insert, remove } from '../engine/write.ts'
import { updateIssue } from '../issues/edit.ts'
import { findIssue } from '../issues/issue.ts'
import { projects } from '../projects/projects.ts'
import { openStates } from '../runs/task.ts'
import { catalogOf, categories, statusNamed } from './statuses.ts'
import {
  briefOf,
  handoffInto,
  planMapping,
  showWorkflow,
  stepsOf,
  type StoredWorkflow,
  workflowOf,
  workflows,
} from '../workflows/workflows.ts'

const handoffFields: Fields = {
  handler: record,
  instructions: text(0, 8000),
  next_status_key: optional(text(1)),
  back_status_key: optional(text(1)),
}
const handlerTypes = oneOf('agent', 'squad', 'member', 'project_lead', 'creator', 'none')

function readHandoff(body: Record<string, unknown>): WorkflowHandoff {
  // The empty instructions come first in the spread, so those in the body replace them, and a body
  // without any still passes.
  const handoff = readFields(handoffFields, { instructions: '', ...body }, true) as unknown as WorkflowHandoff
  // The first reading checks just that the handler is a record. This one checks its type and id,
  // and its result is dropped because it is called for the refusal alone.
  readFields({ type: handlerTypes, id: optional(text(1)) }, { ...handoff.handler }, true)
  return handoff
}

/** Creates the statuses that new steps propose, so it must be called in the transaction that saves the workflow. */
function readSteps(call: WorkspaceCall): IssueWorkflowStep[] | undefined {
  const { steps } = readFields({ steps: optional(list(record)) }, call.body, false) as {
    steps?: Record<string, unknown>[]
  }
  // A step names a status or proposes a new one, and the proposal wins if both are there. A step
  // without a handler gets the type 'none'.
  const read = steps?.map(({ new_status: proposed, ...step }) => ({
    status_key: proposed
      ? createStatus(call, proposed as Record<string, unknown>)
      : (readFields({ status_key: text(1) }, step, true)['status_key'] as string),
    ...readHandoff({ handler: { type: 'none' }, ...step }),
  }))
  if (new Set(read?.map(({ status_key }) => status_key)).size !== (read?.length ?? 0))
    refuse(422, 'A workflow can have each status only once.', { code: 'duplicate_step' })
  return read
}

function createStatus(call: WorkspaceCall, proposed: Record<string, unknown>): string {
  // Owners may edit their workflow without being admins, but a status belongs to the whole
  // workspace, so proposing one takes more rights.
  if (!atLeast(call, 'admin')) forbidden('create a status')
  const { name, category } = readFields({ name: text(1, 64), category: optional(oneOf(...categories)) }, proposed, true)
  // A proposal without a category gets 'started'.
  return statusNamed(call, name as string, (category as IssueStatusCategory | undefined) ?? 'started').key
}

const mayEdit = (call: WorkspaceCall) => (workflow: StoredWorkflow) =>
  atLeast(call, 'admin') || workflow.owner_id === call.userId
const news = () => [{ type: 'issue_workflow:changed', payload: {} }]

/**
 * Without a mapping in the body, the result is an empty object, so `applyMapping` can look up keys
 * in it and finds none.
 */
const mappingIn = (call: WorkspaceCall) =>
  (readFields({ status_mapping: optional(record) }, call.body, false)['status_mapping'] ?? {}) as Record<string, string>

/** Moves issues whose status has no column any more. Nobody is assigned, because this is no progress in their work. */
function applyMapping(call: WorkspaceCall, projectIds: (string | null)[], plan: WorkflowMappingPlan, keys: string[]) {
  const mapping = mappingIn(call)
  // All required statuses are checked before any issue moves. If `plan.required` names `review`,
  // the mapping must send it to a key in `keys`, such as `done`. A target that isn't a column is
  // refused like an absent one, and the plan goes along so that the client can ask for the choice.
  if (plan.required.some(({ status_key }) => !keys.includes(mapping[status_key] ?? '')))
    refuse(409, 'Choose where the issues of the missing columns go.', {
      code: 'workflow_status_mapping_required',
      plan,
    })
  for (const { status_key } of plan.required) {
    // Null can't be matched with IN, so issues without a project and the null in `projectIds` both
    // become an empty string. The ids are passed as one JSON array, which lets a single question
    // mark stand for any number of projects.
    const moving = call.store.db.all<{ id: string }>(
      `SELECT id FROM issues WHERE workspace_id = ? AND status = ?
       AND coalesce(project_id, '') IN (SELECT value FROM json_each(?))`,
      [call.workspace.id, status_key, JSON.stringify(projectIds.map((id) => id ?? ''))],
    )
    // The target is certain to exist, because of the check above. `suppress_run` is set as well,
    // so that moving the columns wakes no agent.
    for (const { id } of moving)
      updateIssue(call, id, { status: mapping[status_key], suppress_run: true, keeps_assignee: true })
  }
}

const update = (call: WorkspaceCall, workflow: StoredWorkflow, fields: Partial<StoredWorkflow>) =>
  change(call, workflows, workflow.id, { may: mayEdit(call), fields: () => fields, announce: news })

/**
 * Archived statuses are left out, so they don't turn up in `left_out`.
 */
const activeKeys = ({ store, workspace }: WorkspaceCall) =>
  catalogOf(store, workspace.id).flatMap(({ key, archived_at }) => (archived_at ? [] : key))

/** Returns the projects that use a workflow. Null stands for issues without a project, which use the default workflow. */
const usersOf = (call: WorkspaceCall, workflow: StoredWorkflow): (string | null)[] =>
  workflow.is_default
    ? [
        null,
        ...projects
          .list(call.store, { workspaceId: call.workspace.id })
          .flatMap(({ id, workflow_id }) => (workflow_id ? [] : id)),
      ]
    : showWorkflow(call, workflow).project_ids

function updateWorkflow(call: WorkspaceCall) {
  const workflow = findHere(call, workflows)
  const fields = readFields({ name: text(1, 100), description: text(0, 1000) }, call.body, false)
  return call.store.commit(() => {
    // Stays undefined if the body has no steps. Then just the name and description change, and no
    // issue moves.
    const steps = readSteps(call)
    const keys = steps?.map(({ status_key }) => status_key)
    const next = update(call, workflow, {
      ...fields,
      ...(steps && { steps }),
      ...(keys &&
        workflow.is_default && { column_order: keys, left_out: activeKeys(call).filter((key) => !keys.includes(key)) }),
    })
    if (keys) {
      const users = usersOf(call, workflow)
      // This must run in the same commit as the saving above, because it refuses the request when
      // the mapping is incomplete, and by then the new columns are already written.
      applyMapping(call, users, planMapping(call, users, keys), keys)
    }
    return showWorkflow(call, next)
  })
}

function managedProject(call: WorkspaceCall, id: string) {
  const project = findHere(call, projects, id)
  // The type has to be compared too, since `lead_id` alone doesn't tell whether it is the id of a
  // member.
  const isLead = project.lead_type === 'member' && project.lead_id === call.userId
  return atLeast(call, 'admin') || isLead ? project : forbidden('change the workflow of this project')
}

function setProjectWorkflow(call: WorkspaceCall) {
  const { store, body, params } = call
  const { workflow_id, dry_run } = readFields(
    { workflow_id: optional(text(1)), dry_run: optional(flag) },
    body,
    true,
  ) as {
    workflow_id?: string
    dry_run?: boolean
  }
  const project = managedProject(call, params['id'] ?? '')
  const target = workflowOf(call, workflow_id)
  // If there is no target, there are no columns, and any status that the plan requires to be
  // mapped is refused.
  const keys = target ? stepsOf(call, target).map(({ status_key }) => status_key) : []
  const plan = planMapping(call, [project.id], keys)
  // Returns before the mapping is looked at, so a client can first ask for the plan and then send
  // its choices with the real request.
  if (dry_run) return { plan }
  return store.commit(() => {
    applyMapping(call, [project.id], plan, keys)
    // Without a `workflow_id` in the body, the field is cleared, and the project counts among the
    // users of the default workflow again.
    change(call, projects, project.id, {
      fields: () => ({ workflow_id }),
      announce: ({ id }) => [{ type: 'project:updated', payload: { project_id: id } }, ...news()],
    })
    return {}
  })
}

function setHandoff(call: WorkspaceCall) {
  const { store, params, body } = call
  const handoff = readHandoff(body)
  const status_key = params['status'] ?? ''
  const isBriefed = handoff.handler.type === 'agent' || handoff.handler.type === 'squad'
  // Instructions and the next and back statuses are kept for an agent or a squad, who get a brief.
  // For other handlers they are dropped, even if the body has them.
  const step: IssueWorkflowStep = { status_key, handler: handoff.handler, instructions: '', ...(isBriefed && handoff) }
  const projectId = body['copy_for_project_id']
  return store.commit(() => {
    const workflow = findHere(call, workflows)
    const steps = stepsOf(call, workflow)
    // A handoff can replace a step but not add one, because `map` below would pass over an unknown
    // status without a word.
    if (!steps.some((held) => held.status_key === status_key))
      refuse(400, 'This workflow has no such column.', { code: 'unknown_step' })
    const next = steps.map((held) => (held.status_key === status_key ? step : held))
    // Without a project to copy for, the workflow itself changes for all its users, and `update`
    // checks `mayEdit`.
    if (typeof projectId !== 'string') return showWorkflow(call, update(call, workflow, { steps: next }))
    // A copy needs rights on the project, not on the workflow, because the original isn't touched.
    // A project's lead can thus adapt a workflow that belongs to someone else.
    const project = managedProject(call, projectId)
    // The caller owns the copy, whoever owns the original. Copying 'Delivery' for the project
    // 'Website' gives 'Delivery (Website)'. It has the same columns, so no issue needs a new
    // status.
    const copy = insert<StoredWorkflow>(
      call,
      workflows,
      {
        workspace_id: call.workspace.id,
        owner_id: call.userId,
        name: `${workflow.name} (${project.title})`,
        description: workflow.description,
        is_default: false,
        steps: next,
      },
      news,
    )
    change(call, projects, project.id, {
      fields: () => ({ workflow_id: copy.id }),
      announce: ({ id }) => [{ type: 'project:updated', payload: { project_id: id } }],
    })
    return showWorkflow(call, copy)
  })
}

function previewHandoff(call: WorkspaceCall) {
  const { store, query, params } = call
  const issue = findIssue(call, params['id'] ?? '')
  // The query can name a project that the issue isn't in yet, to show what a move there would do.
  const projectId = query.get('project_id') ?? issue.project_id
  const workflow = workflowOf(call, projectId ? projects.find(store, projectId)?.workflow_id : undefined)
  const keys = workflow ? stepsOf(call, workflow).map(({ status_key }) => status_key) : []
  // An issue that moves to a project keeps its status if the project's workflow has it. Otherwise it gets the first one.
  const to_status = query.get('status') ?? (keys.includes(issue.status) ? issue.status : (keys[0] ?? issue.status))
  // This also refuses when there is no workflow, since `keys` is empty then.
  if (!keys.includes(to_status)) return refuse(400, 'This workflow has no such column.', { code: 'unknown_step' })
  // If neither the status nor the project changes, there is no handoff, and the handler fields and
  // the brief stay empty.
  const stays = to_status === issue.status && projectId === issue.project_id
  const handoff = stays ? undefined : handoffInto(call, issue, to_status, projectId)
  // Previous here means before the move, so these fields tell who has the issue now and which of
  // that assignee's runs on it are still open.
  return {
    handoff: handoff !== undefined,
    from_status: issue.status,
    to_status,
    workflow_name: workflow?.name ?? '',
    handler_type: handoff?.to.type ?? '',
    handler_id: handoff?.to.id ?? '',
    previous_assignee_type: issue.assignee_type ?? '',
    previous_assignee_id: issue.assignee_id ?? '',
    previous_runs: store.db.all(
      `SELECT status, coalesce(started_at, '') AS started_at FROM tasks
       WHERE issue_id = ? AND agent_id = ? AND status IN ('${openStates.join("', '")}')`,
      [issue.id, issue.assignee_id],
    ),
    brief: handoff ? briefOf(call, handoff) : '',
  }
}

export const workflowRoutes = [
  inWorkspace('GET /api/issue-workflows', (call) => ({
    workflows: workflows.list(call.store, { workspaceId: call.workspace.id }).map((held) => showWorkflow(call, held)),
  })),
  forMembers('POST /api/issue-workflows', (call) => {
    const { name, description = '' } = readFields(
      { name: text(1, 100), description: optional(text(0, 1000)) },
      call.body,
      true,
    )
    // Reading the steps can create statuses, so it happens inside the commit, together with the
    // insert.
    return call.store.commit(() => {
      const fields = { name: name as string, description: description as string, steps: readSteps(call) ?? [] }
      const place = { workspace_id: call.workspace.id, owner_id: call.userId, is_default: false }
      return showWorkflow(call, insert<StoredWorkflow>(call, workflows, { ...place, ...fields }, news))
    })
  }),
  forMembers('PATCH /api/issue-workflows/:id', updateWorkflow),
  forMembers('DELETE /api/issue-workflows/:id', (call) => {
    const workflow = findHere(call, workflows)
    // Projects without a workflow of their own rely on the default one, so it can't be removed.
    if (workflow.is_default) refuse(422, 'The default workflow stays.', { code: 'default_workflow' })
    call.store.commit(() => {
      // The projects are released before the workflow goes, so none is left with the id of a
      // removed one. The check of `mayEdit` comes last, with the removal, which is why all of this
      // must stay in one commit.
      for (const id of showWorkflow(call, workflow).project_ids)
        change(call, projects, id, {
          fields: () => ({ workflow_id: undefined }),
          announce: () => [{ type: 'project:updated', payload: { project_id: id } }],
        })
      remove(call, workflows, workflow.id, { may: mayEdit(call), announce: news })
    })
  }),
  forMembers('PUT /api/issue-workflows/:id/handoffs/:status', setHandoff),
  inWorkspace('POST /api/issue-workflows/:id/brief-preview', (call) => {
    // The step is built from the body and not from the saved workflow, so the brief can be shown
    // for a handoff that is still being edited.
    const { status_key } = readFields({ status_key: text(1) }, call.body, true) as { status_key: string }
    return {
      brief: briefOf(call, { workflow: findHere(call, workflows), step: { status_key, ...readHandoff(call.body) } }),
    }
  }),
  inWorkspace('GET /api/issues/:id/workflow-handoff', previewHandoff),
  forMembers('POST /api/projects/:id/workflow', setProjectWorkflow),
]
