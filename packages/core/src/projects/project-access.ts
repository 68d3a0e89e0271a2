import { onlineManager, useQuery, useQueryClient } from '@tanstack/react-query'
import { isAdminRole } from '../agents/permissions.ts'
import { api } from '../api/client.ts'
import { refresh } from '../cache/entries.ts'
import { refreshAndWait } from '../cache/refresh-and-wait.ts'
import { issueKeys } from '../issues/keys.ts'
import { useWorkspaceMutation } from '../platform/use-workspace-mutation.ts'
import type { Project } from '../types/project.ts'
import type { MemberRole } from '../types/workspace.ts'
import { projectKeys } from './keys.ts'
import { projectMembersOptions } from './project-list.ts'

type ProjectAccess = Pick<Project, 'visibility' | 'lead_type' | 'lead_id'>

/**
 * The user id of the member who leads a project. Null if an agent leads it, because agents have no management rights.
 */
export const memberLeadId = ({ lead_type: type, lead_id: id }: Pick<Project, 'lead_type' | 'lead_id'>): string | null =>
  type === 'member' ? (id ?? null) : null

/**
 * Whether the person can change who has access to a project. `managerId` is the manager that the server returns for a
 * private project.
 */
export function canManageProjectAccess(
  project: ProjectAccess,
  userId: string | null | undefined,
  role: MemberRole | null | undefined,
  managerId: string | null | undefined,
): boolean {
  if (!userId || role === 'guest') return false
  if (isAdminRole(role ?? null)) return true
  return project.visibility === 'private' && userId === (managerId ?? memberLeadId(project))
}

export function canChangeProjectLead(
  project: ProjectAccess,
  userId: string | null | undefined,
  role: MemberRole | null | undefined,
  managerId: string | null | undefined,
): boolean {
  if (role === 'guest') return false
  return project.visibility !== 'private' || canManageProjectAccess(project, userId, role, managerId)
}

/** The manager of a private project, loaded only if the person's rights depend on it. */
export function useProjectAccessManagerId(
  ws: string,
  project: Pick<Project, 'id' | 'visibility'>,
  userId: string | null | undefined,
  role: MemberRole | null | undefined,
): string | null {
  const isNeeded =
    project.visibility === 'private' &&
    Boolean(userId) &&
    Boolean(role) &&
    role !== 'guest' &&
    !isAdminRole(role ?? null)
  return useQuery(projectMembersOptions(isNeeded ? ws : '', project.id)).data?.manager_id ?? null
}

export type ProjectAccessChange =
  | { type: 'visibility'; visibility: 'workspace' | 'private'; memberIds: string[] }
  | { type: 'add' | 'remove'; userId: string }

function sendAccessChange(projectId: string, change: ProjectAccessChange): Promise<unknown> {
  switch (change.type) {
    case 'visibility':
      return api.updateProject(projectId, { visibility: change.visibility, member_ids: change.memberIds })
    case 'add':
      return api.addProjectMembers(projectId, [change.userId])
    case 'remove':
      return api.removeProjectMember(projectId, change.userId)
  }
}

/**
 * Thrown if the page is offline. Access changes are never queued, because people would believe that a project is
 * already private.
 */
export class ProjectAccessOfflineError extends Error {
  override readonly name = 'ProjectAccessOfflineError'
  override readonly message = "You're offline. Reconnect and try again."
}

/** Changes who has access to a project. Fails immediately if the page is offline. */
export function useProjectAccessMutation(ws: string, projectId: string) {
  const client = useQueryClient()
  return useWorkspaceMutation(
    {
      networkMode: 'always',
      retry: false,
      async mutationFn(change: ProjectAccessChange) {
        if (!onlineManager.isOnline()) throw new ProjectAccessOfflineError()
        await sendAccessChange(projectId, change)
      },
      async onSettled() {
        // The project's access rights also determine which issues a person can see.
        await refreshAndWait(client, [projectKeys.all(ws)])
        refresh(client, issueKeys.all(ws))
      },
    },
    projectId,
  )
}
