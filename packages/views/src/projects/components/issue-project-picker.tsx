/*
 * Wraps the project picker so that a choice is either passed on at once or held back for
 * confirmation. A held-back project sits in `pending`, which also opens the handoff dialog.
 * Confirming sends the move with workflow flags that a direct choice doesn't carry, and cancelling
 * drops it without calling `onUpdate`.
 */
import type { IssueUpdate } from '@quorvel/core/api/endpoints/issues.ts'
import { resolveProjectWorkflow, useIssueWorkflows } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { projectMoveMayHandOff } from '@quorvel/core/issue-workflows/workflow-step.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { projectListOptions } from '@quorvel/core/projects/project-list.ts'
import type { Issue } from '@quorvel/core/types/issue.ts'
import type { Project } from '@quorvel/core/types/project.ts'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { WorkflowHandoffConfirmDialog } from '../../workflows/workflow-handoff-confirm-dialog.tsx'
import { ProjectPicker, type ProjectPickerProps } from './project-picker.tsx'

interface IssueProjectPickerProps extends Omit<ProjectPickerProps, 'onUpdate'> {
  issue: Issue
  /**
   * The two workflow fields are sent only after a confirmation, and `stop_previous_assignee_runs`
   * only if the person chose it there.
   */
  onUpdate: (update: Pick<IssueUpdate, 'project_id' | 'enter_workflow_step' | 'stop_previous_assignee_runs'>) => void
}

/** Picker for the project of an issue. Asks for confirmation if moving the issue would assign it to somebody else. */
export function IssueProjectPicker({ issue, onUpdate, ...picker }: IssueProjectPickerProps) {
  const ws = useWorkspaceId()
  const { data } = useQuery(projectListOptions(ws))
  const { workflows } = useIssueWorkflows(ws)
  const [pending, setPending] = useState<Project | null>(null)
  const pick = (update: { project_id: string | null }) => {
    const target = data?.projects.find(({ id }) => id === update.project_id)
    // Choosing "no project" (null) matches no entry, and choosing the current project again isn't
    // a move. Both skip the confirmation.
    const isMove = target !== undefined && target.id !== issue.project_id
    if (isMove && projectMoveMayHandOff(resolveProjectWorkflow(workflows, target), issue.status)) setPending(target)
    else onUpdate(update)
  }
  return (
    <>
      <ProjectPicker {...picker} onUpdate={pick} />
      <WorkflowHandoffConfirmDialog
        issues={pending && [issue]}
        toStatus={null}
        {...(pending && { toProject: pending })}
        onCancel={() => setPending(null)}
        onConfirm={({ stopPreviousRuns }) => {
          // This closes the dialog but doesn't change `pending` in the running handler, which
          // keeps the value from its render. The project is therefore still available below.
          setPending(null)
          if (pending)
            onUpdate({
              project_id: pending.id,
              enter_workflow_step: true,
              ...(stopPreviousRuns && { stop_previous_assignee_runs: true }),
            })
        }}
      />
    </>
  )
}
