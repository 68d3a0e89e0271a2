import { isAdminRole } from '../agents/permissions.ts'
import type { IssueWorkflow } from '../api/endpoints/workflows.ts'
import { useWorkspaceId } from '../platform/workspace-identity.ts'
import type { Project } from '../types/project.ts'
import { useCurrentMember } from '../workspace/members.ts'

export interface WorkflowPermissions {
  isAdmin: boolean
  canCreateWorkflow: boolean
  /** Whether the user can change the workflow and its handoffs. */
  canEditWorkflow: boolean
  /** Whether the user can select the project's workflow, or give the project its own copy. */
  canManageProject: boolean
}

/** The signed-in user's rights. The server enforces the same rules. */
export function useWorkflowPermissions(
  project: Pick<Project, 'lead_type' | 'lead_id'> | null | undefined,
  workflow?: Pick<IssueWorkflow, 'owner_id'> | null,
): WorkflowPermissions {
  const { userId, role } = useCurrentMember(useWorkspaceId())
  const isAdmin = isAdminRole(role)
  const isMe = (id: string | null | undefined) => userId !== null && id === userId
  return {
    isAdmin,
    canCreateWorkflow: role !== null,
    canEditWorkflow: isAdmin || isMe(workflow?.owner_id),
    canManageProject: isAdmin || (project?.lead_type === 'member' && isMe(project.lead_id)),
  }
}
