import { effectiveAccessScope } from '@quorvel/core/agents/access-scope.ts'
import { buildInvocationTargets } from '@quorvel/core/agents/builder/create-agent-request.ts'
import type { Agent, InvocationTarget } from '@quorvel/core/types/agent.ts'

/** The fields of an agent that determine who can give it work. */
export type AccessChange = Required<Pick<Agent, 'permission_mode' | 'invocation_targets'>>

export type AccessChoiceValue = 'private' | 'workspace' | 'members'

export interface AccessDraft {
  scope: AccessChoiceValue
  /** The ids of the selected users, in the order of their selection. */
  memberIds: readonly string[]
}

export const selectedTargetIds = (
  targets: readonly InvocationTarget[] | undefined,
  type: 'member' | 'team',
): string[] => targets?.flatMap(({ target_type, target_id }) => (target_type === type && target_id) || []) ?? []

/**
 * Converts the stored fields to the form's values. An agent that is shared, but not with the whole workspace, has the
 * scope "members" even if nobody is selected.
 */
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

/**
 * Converts the form's values to the fields to save. Returns undefined if no member is selected. Teams can't be selected
 * in the form, so `teamIds` are kept from the stored fields.
 */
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
