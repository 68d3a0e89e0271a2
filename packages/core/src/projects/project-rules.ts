import { isAdminRole } from '../agents/permissions.ts'
import type { Agent } from '../types/agent.ts'
import type { Project } from '../types/project.ts'
import type { MemberRole } from '../types/workspace.ts'

/** Admins can delete any project, others those that they or their agents created. */
export function canDeleteProject(
  { creator_type, creator_id }: Pick<Project, 'creator_type' | 'creator_id'>,
  userId: string | null | undefined,
  role: MemberRole | null | undefined,
  agents: readonly Pick<Agent, 'id' | 'owner_id'>[],
): boolean {
  if (!userId || !role || role === 'guest') return false
  if (isAdminRole(role)) return true
  if (!creator_id) return false
  if (creator_type === 'member') return creator_id === userId
  return creator_type === 'agent' && agents.some(({ id, owner_id }) => id === creator_id && owner_id === userId)
}

export const countOpenIssues = (projects: readonly Pick<Project, 'issue_count' | 'done_count'>[]): number =>
  projects.reduce((sum, { issue_count = 0, done_count = 0 }) => sum + Math.max(0, issue_count - done_count), 0)

export const isProjectArchived = ({ archived_at }: Pick<Project, 'archived_at'>): boolean => Boolean(archived_at)

/** The options of a project picker: all active projects, and the selected one even if it is archived. */
export const selectableProjects = <Entry extends Pick<Project, 'id' | 'archived_at'>>(
  projects: readonly Entry[],
  currentId: string | null | undefined,
): Entry[] => projects.filter((project) => !isProjectArchived(project) || project.id === currentId)
