/*
 * Decides whether a change to one or several issues is saved at once or first goes through a
 * dialog. The workflow dialog takes precedence; its answer comes back through a callback and then
 * passes the same check for agents as a change without a handoff. So one change can lead to two
 * dialogs in a row, or to a direct call of `write`.
 */
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import { useModalStore } from '../../modals/modal-store.ts'
import type { WorkflowHandoffIntent } from '../dialogs/workflow-handoff.tsx'
import { batchRunConfirmIntent, type runConfirmIntent, type RunConfirmIntent } from './run-confirm-intent.ts'
import type { ChangeRules } from './use-run-rules.ts'

type ChangedIssue = Parameters<typeof runConfirmIntent>[0] &
  WorkflowHandoffIntent['issues'][number] &
  Pick<Issue, 'project_id'>

/**
 * Changes one or several issues. Asks for confirmation first if this would start agents, or if a workflow would assign the
 * issues to somebody else. The dialog about agents saves the change itself, without calling `write`.
 */
export function confirmOrWrite(
  issues: readonly ChangedIssue[],
  updates: IssueUpdate,
  rules: ChangeRules,
  write: (updates: IssueUpdate) => unknown,
  onApplied?: () => void,
): void {
  const { open } = useModalStore.getState()
  const { status } = updates
  const confirmRuns = (confirmed: IssueUpdate, handedOff: readonly string[] = []) => {
    // Issues that were handed off don't count when looking for agents that would start, but the
    // dialog's `issueIds` still name all issues.
    const others = issues.filter(({ id }) => !handedOff.includes(id))
    const intent = batchRunConfirmIntent(others, confirmed, rules)
    if (!intent) {
      write(confirmed)
      return
    }
    open('issue-run-confirm', {
      ...intent,
      issueIds: issues.map(({ id }) => id),
      stopsPreviousRuns: confirmed.stop_previous_assignee_runs,
      ...(onApplied && { onApplied }),
    } satisfies RunConfirmIntent)
  }
  const toHandOff = issues.filter((issue) => status && status !== issue.status && rules.handsOff(issue, status))
  if (status && toHandOff.length > 0) {
    const intent: WorkflowHandoffIntent = {
      issues: toHandOff,
      count: issues.length,
      status,
      // Fields that the user set in the dialog replace those of the original change.
      write: (confirmed, handedOff) => confirmRuns({ ...updates, ...confirmed }, handedOff),
    }
    open('issue-workflow-handoff', { ...intent })
  } else confirmRuns(updates)
}
