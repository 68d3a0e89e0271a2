import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Project } from '../types/project.ts'
import { useCurrentMember } from '../workspace/members.ts'

export interface WorkflowPermissions {
  isAdmin: boolean
  canCreateWorkflow: boolean
  /** The workflow itself and its handoffs. */
  canEditWorkflow: boolean
  /** Choose the workflow of the project, or give it a copy of its own. */
  canManageProject: boolean
}

/** What the signed-in person may change, by the server's own rules. */
export function useWorkflowPermissions(
  project: Pick<Project, 'lead_type' | 'lead_id'> | null | undefined,
  workflow?: Pick<IssueWorkflow, 'owner_id'> | null,
): WorkflowPermissions {
  const { userId, role } = useCurrentMember(useWorkspaceId())
  const isAdmin = role === 'owner' || role === 'admin'
  const isMe = (id: string | null | undefined) => userId !== null && id === userId
  return {
    isAdmin,
    canCreateWorkflow: role !== null,
    canEditWorkflow: isAdmin || isMe(workflow?.owner_id),
    canManageProject: isAdmin || (project?.lead_type === 'member' && isMe(project.lead_id)),
  }
}
