import type { ActorType } from '../../types/actor.ts'
import type { Issue } from '../../types/issue.ts'

export type ActorKind = 'all' | 'members' | 'agents'

/** The issues that a page shows. A team's page only stores view settings and has no issues yet. */
export type IssueSurfaceScope =
  | { type: 'workspace'; actorKind?: ActorKind }
  | { type: 'project'; projectId: string; actorKind?: ActorKind }
  | { type: 'my'; userId: string; relation: 'assigned' | 'created' | 'involved' | 'all' }
  | { type: 'actor'; actorType: 'member' | 'agent'; actorId: string; relation: 'assigned' | 'created' }
  | { type: 'team'; teamId: string }

export interface IssueSurfaceFilter {
  assignee_types?: ActorType[]
  project_id?: string
  assignee_id?: string
  created_by_user_id?: string
  involves_user_id?: string
  creator_id?: string
}

export interface IssueSurfaceQueryPlan {
  scopeKey: string
  /** Limits the issue list to the scope. Empty if there is no limit. */
  queryFilter: IssueSurfaceFilter
  /** Initial values for new issues that are created on this page. */
  createDefaults: Partial<Pick<Issue, 'project_id' | 'assignee_type' | 'assignee_id'>>
}

export class UnsupportedIssueScopeError extends Error {
  override name = 'UnsupportedIssueScopeError'
  readonly scope: IssueSurfaceScope
  readonly operation: string

  constructor(scope: IssueSurfaceScope, operation: string) {
    super(`A ${scope.type} scope is not supported by the ${operation}`)
    this.scope = scope
    this.operation = operation
  }
}

/** The key of a scope. It is part of the storage keys of view settings, so it must not change. */
export function issueScopeKey(scope: IssueSurfaceScope): string {
  switch (scope.type) {
    case 'workspace':
      return `workspace:${scope.actorKind ?? 'all'}`
    case 'project':
      return ['project', scope.projectId, ...(narrows(scope.actorKind) ? [scope.actorKind] : [])].join(':')
    case 'my':
      return `my:${scope.userId}:${scope.relation}`
    case 'actor':
      return `actor:${scope.actorType}:${scope.actorId}:${scope.relation}`
    default:
      return `team:${scope.teamId}`
  }
}

const narrows = (kind: ActorKind | undefined) => kind === 'members' || kind === 'agents'

/** The assignee types of each kind. Squads count as agents, or their issues would be missing for both kinds. */
export function assigneeTypesForActorKind(kind: ActorKind | undefined): ActorType[] | undefined {
  if (kind === 'members') return ['member']
  return kind === 'agents' ? ['agent', 'squad'] : undefined
}

/** Filters issues by the kind of their assignee. Empty if the kind doesn't limit them. */
export const assigneeTypesFilter = (kind: ActorKind | undefined): { assignee_types?: ActorType[] } => {
  const types = assigneeTypesForActorKind(kind)
  return types ? { assignee_types: types } : {}
}

export function buildIssueSurfaceQueryPlan(scope: IssueSurfaceScope): IssueSurfaceQueryPlan {
  const scopeKey = issueScopeKey(scope)
  switch (scope.type) {
    case 'workspace':
      return { scopeKey, queryFilter: assigneeTypesFilter(scope.actorKind), createDefaults: {} }
    case 'project': {
      const project = { project_id: scope.projectId }
      return { scopeKey, queryFilter: { ...project, ...assigneeTypesFilter(scope.actorKind) }, createDefaults: project }
    }
    case 'my':
      return buildMyRelationPlan(scope, scopeKey)
    case 'actor': {
      const { actorType, actorId, relation } = scope
      if (relation !== 'assigned') return { scopeKey, queryFilter: { creator_id: actorId }, createDefaults: {} }
      return {
        scopeKey,
        queryFilter: { assignee_id: actorId },
        createDefaults: { assignee_type: actorType, assignee_id: actorId },
      }
    }
    default:
      throw new UnsupportedIssueScopeError(scope, 'issue surface query plan')
  }
}

export function buildMyRelationPlan(
  { userId, relation }: Extract<IssueSurfaceScope, { type: 'my' }>,
  scopeKey: string,
): IssueSurfaceQueryPlan {
  const filters: Record<typeof relation, IssueSurfaceFilter> = {
    assigned: { assignee_id: userId },
    created: { created_by_user_id: userId },
    involved: { involves_user_id: userId },
    all: {},
  }
  const createDefaults = relation === 'assigned' ? { assignee_type: 'member' as const, assignee_id: userId } : {}
  return { scopeKey, queryFilter: filters[relation], createDefaults }
}
