import { effectiveAccessScope } from '@quorvel/core/agents/access-scope.ts'
import { buildInvocationTargets } from '@quorvel/core/agents/builder/create-agent-request.ts'
import type { Agent, InvocationTarget } from '@quorvel/core/types/agent.ts'

/** What saves an agent's access. */
export type AccessChange = Required<Pick<Agent, 'permission_mode' | 'invocation_targets'>>

export type AccessChoiceValue = 'private' | 'workspace' | 'members'

export interface AccessDraft {
  scope: AccessChoiceValue
  /** User ids, in the order in which they were chosen. */
  memberIds: readonly string[]
}

export const selectedTargetIds = (
  targets: readonly InvocationTarget[] | undefined,
  type: 'member' | 'team',
): string[] => targets?.flatMap(({ target_type, target_id }) => (target_type === type && target_id) || []) ?? []

/** A shared agent without a target for the workspace counts as shared with some people, maybe with nobody. */
export const storedAccess = ({
  permission_mode,
  invocation_targets,
}: Pick<Agent, 'permission_mode' | 'invocation_targets'>): AccessDraft => ({
  scope:
    permission_mode === 'private'
      ? 'private'
      : effectiveAccessScope(permission_mode, invocation_targets) === 'workspace'
        ? 'workspace'
        : 'members',
  memberIds: selectedTargetIds(invocation_targets, 'member'),
})

/** Undefined while there is nobody to share with. Teams can't be chosen here, so those that are stored are kept. */
export function accessChangeOf(
  { scope, memberIds }: AccessDraft,
  teamIds: readonly string[],
): AccessChange | undefined {
  if (scope === 'members' && memberIds.length === 0) return undefined
  return {
    permission_mode: scope === 'private' ? 'private' : 'public_to',
    invocation_targets: buildInvocationTargets({
      permissionScope: scope,
      memberIds: new Set(memberIds),
      teamIds: new Set(teamIds),
    }),
  }
}

export const isSameAccess = (a: AccessDraft, b: AccessDraft): boolean =>
  a.scope === b.scope &&
  (a.scope !== 'members' ||
    (a.memberIds.length === b.memberIds.length && a.memberIds.every((id) => b.memberIds.includes(id))))
