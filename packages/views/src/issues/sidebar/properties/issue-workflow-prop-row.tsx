/*
 * Shows where an issue's status stands in the workflow of its project, as a card in a property
 * row.
 */
import { useProjectWorkflow } from '@quorvel/core/issue-workflows/workflow-list.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { PropRow } from '../../../layout/prop-row.tsx'
import { IssueFlowCard } from '../../../workflows/issue-flow-card.tsx'

interface IssueWorkflowPropRowProps {
  projectId: string | null | undefined
  status: string
  label: string
}

/** Shown only if the project has a workflow of its own. */
export function IssueWorkflowPropRow({ projectId, status, label }: IssueWorkflowPropRowProps) {
  // Runs without a project too, since hooks must come before the return below. The project check
  // also narrows the id to a string for the card.
  const workflow = useProjectWorkflow(useWorkspaceId(), projectId)
  if (!workflow || !projectId) return null
  return (
    <PropRow label={label}>
      <IssueFlowCard projectId={projectId} currentStatus={status} />
    </PropRow>
  )
}
