import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { WorkflowsOfIssues } from '@quorvel/core/issue-workflows/use-workflows-of-issues.ts'
import { stepHandsOff, workflowStep } from '@quorvel/core/issue-workflows/workflow-step.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import type { WorkflowHandoffIntent } from '../dialogs/workflow-handoff.tsx'
import { batchRunConfirmIntent, runConfirmIntent, type RunRules } from './run-confirm-intent.ts'

/** Writes a change. If it would start an agent, opens the confirmation dialog instead, which writes the change itself. */
export function confirmOrWrite(
  issue: Parameters<typeof runConfirmIntent>[0],
  updates: IssueUpdate,
  rules: RunRules,
  write: () => void,
): void {
  const intent = runConfirmIntent(issue, updates, rules)
  if (intent) useModalStore.getState().open('issue-run-confirm', { ...intent })
  else write()
}

interface BatchRules {
  runs: RunRules
  workflows: Pick<WorkflowsOfIssues, 'projectWorkflowOf'>
}

/** Changes several issues. Asks the same questions as for a single one, but only once for all of them. */
export function confirmOrWriteAll(
  issues: readonly Issue[],
  updates: IssueUpdate,
  { runs, workflows: { projectWorkflowOf } }: BatchRules,
  write: (updates: IssueUpdate) => unknown,
  onApplied?: () => void,
): void {
  const { open } = useModalStore.getState()
  const { status } = updates
  const isHandedOver = (issue: Issue) =>
    status !== undefined && status !== issue.status && stepHandsOff(workflowStep(projectWorkflowOf(issue), status))
  const intent = batchRunConfirmIntent(issues, updates, runs)
  if (status !== undefined && issues.some(isHandedOver))
    open('issue-workflow-handoff', { issues, status, write } satisfies WorkflowHandoffIntent)
  else if (intent) open('issue-run-confirm', { ...intent, ...(onApplied && { onApplied }) })
  else write(updates)
}
