import { isAdminRole } from '../agents/permissions.ts'
import type { DocFolder, DocSummary } from '../api/endpoints/docs.ts'
import type { Agent } from '../types/agent.ts'
import type { MemberRole } from '../types/workspace.ts'

/** Members can delete what they or their agents created, admins everything, and guests nothing. */
export function canDeleteDoc(
  { createdByType, createdById }: Pick<DocSummary | DocFolder, 'createdByType' | 'createdById'>,
  userId: string | null,
  role: MemberRole | null,
  agents: readonly Pick<Agent, 'id' | 'owner_id'>[],
): boolean {
  if (!userId || !role || role === 'guest') return false
  if (isAdminRole(role)) return true
  if (createdByType === 'member') return createdById === userId
  return agents.some(({ id, owner_id }) => id === createdById && owner_id === userId)
}
