/*
 * Tests the order of statuses, then a workflow from creation to deletion. A project is moved onto
 * the workflow, gets a handoff to an agent, and is taken off it again before the workflow is
 * deleted.
 */
import { type At, aText, has, includes, line, refused } from './line.ts'

const steps = ['todo', 'in_review', 'done'].map((status_key) => ({
  status_key,
  handler: { type: 'none' } as const,
  instructions: '',
}))
const workflow = ({ kept }: At) => kept('workflow').id
const project = ({ kept }: At) => kept('project').id
/**
 * Shared by the saved handoff and the brief preview, which adds its own status_key.
 */
const toAgent = ({ agent }: At) => ({ handler: { type: 'agent', id: agent.id }, instructions: 'Look twice.' }) as const

/** The columns of a workflow, their order, and who is assigned to issues that enter them. */
export const workflows = [
  line(
    'reorderIssueStatuses',
    async ({ api }) => {
      const { statuses } = await api.listIssueStatuses()
      // The order is set per category, so only ids of started statuses are sent.
      const own = statuses.filter(({ category }) => category === 'started').map(({ id }) => id)
      // Reversing makes sure that the order changes; toReversed returns a new array.
      return ['started', own.toReversed(), true]
    },
    has({ statuses: includes({ key: 'blocked', position: 1 }) }),
  ),
  line('listIssueWorkflows', () => [], has({ workflows: [has({ is_default: true })] })),
  line('createIssueWorkflow', () => [{ name: 'Short', steps }], has({ name: 'Short', is_default: false }), 'workflow'),
  refused('createIssueWorkflow', () => [{ name: 'Twice', steps: [...steps, { new_status: { name: 'DONE' } }] }], 422),
  line('updateIssueWorkflow', (at) => [workflow(at), { description: 'Three steps' }], has({ description: aText })),
  line('createProject', () => [{ title: 'North' }], has({}), 'project'),
  line('updateIssue', (at) => [at.issue.id, { project_id: project(at) }], has({ status: 'in_progress' })),
  line(
    'dryRunProjectWorkflow',
    (at) => [project(at), workflow(at)],
    has({ plan: has({ required: [has({ status_key: 'in_progress', issue_count: 1 })], total_issues: 1 }) }),
  ),
  line('setProjectWorkflow', (at) => [
    project(at),
    { workflow_id: workflow(at), status_mapping: { in_progress: 'todo' } },
  ]),
  line(
    'setWorkflowHandoff',
    (at) => [workflow(at), 'in_review', toAgent(at)],
    has({ steps: includes({ status_key: 'in_review', handler: has({ type: 'agent' }) }) }),
  ),
  line(
    'previewWorkflowHandoff',
    (at) => [at.issue.id, 'in_review'],
    has({ handoff: true, handler_type: 'agent', workflow_name: 'Short', brief: aText }),
  ),
  line('previewWorkflowBrief', (at) => [workflow(at), { status_key: 'in_review', ...toAgent(at) }], aText),
  line('setProjectWorkflow', (at) => [project(at), { workflow_id: null }]),
  line('deleteIssueWorkflow', (at) => [workflow(at)]),
]
