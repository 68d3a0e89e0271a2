/*
 * Checks how a page's scope becomes a key, a list filter and defaults for new issues, and how the
 * loading states of several filter sources merge into one. The plans are compared as whole
 * objects, so an extra filter or default fails too. The loading states use mocked refetch
 * functions, whose calls are counted.
 */
import { expect, it, vi } from 'vitest'
import { combineFilterDependencies, filterDependencyState } from './filter-dependency.ts'
import {
  buildIssueSurfaceQueryPlan,
  type IssueSurfaceQueryPlan,
  type IssueSurfaceScope,
  issueScopeKey,
  UnsupportedIssueScopeError,
} from './query-plan.ts'

// The kind "all" adds no suffix to a project's key, but a workspace's key spells it out even if
// the scope has no kind. For actors, only the "assigned" relation presets an assignee.
it.each<{ scope: IssueSurfaceScope; plan: IssueSurfaceQueryPlan }>([
  { scope: { type: 'workspace' }, plan: { scopeKey: 'workspace:all', queryFilter: {}, createDefaults: {} } },
  {
    scope: { type: 'project', projectId: 'p', actorKind: 'all' },
    plan: { scopeKey: 'project:p', queryFilter: { project_id: 'p' }, createDefaults: { project_id: 'p' } },
  },
  {
    scope: { type: 'project', projectId: 'p', actorKind: 'members' },
    plan: {
      scopeKey: 'project:p:members',
      queryFilter: { project_id: 'p', assignee_types: ['member'] },
      createDefaults: { project_id: 'p' },
    },
  },
  {
    scope: { type: 'my', userId: 'me', relation: 'all' },
    plan: { scopeKey: 'my:me:all', queryFilter: {}, createDefaults: {} },
  },
  {
    scope: { type: 'actor', actorType: 'agent', actorId: 'fern', relation: 'assigned' },
    plan: {
      scopeKey: 'actor:agent:fern:assigned',
      queryFilter: { assignee_id: 'fern' },
      createDefaults: { assignee_type: 'agent', assignee_id: 'fern' },
    },
  },
  {
    scope: { type: 'actor', actorType: 'member', actorId: 'ana', relation: 'created' },
    plan: { scopeKey: 'actor:member:ana:created', queryFilter: { creator_id: 'ana' }, createDefaults: {} },
  },
])('plans $plan.scopeKey', ({ scope, plan }) => expect(buildIssueSurfaceQueryPlan(scope)).toEqual(plan))

it('knows the name of a team’s page, but not its issues', () => {
  const scope = { type: 'team', teamId: 't' } as const
  expect(issueScopeKey(scope)).toBe('team:t')
  expect(() => buildIssueSurfaceQueryPlan(scope)).toThrow(UnsupportedIssueScopeError)
})

it('waits for what a filter needs, and asks again only for what failed', () => {
  const source = (data: unknown, isError = false) => ({ data, isError, refetch: vi.fn() })
  const [failed, loading, loaded] = [source(undefined, true), source(undefined), source([])]
  // A filter that is off needs no data, so even a failed source doesn't block the page.
  expect(filterDependencyState(false, [failed]).unresolved).toBe(false)
  expect(filterDependencyState(true, [loading])).toMatchObject({ pending: true, error: false, unresolved: true })

  // Gives one pending, one resolved and one failed state. A single failure decides the merged
  // state: it reports an error and no longer counts as pending, although one source is still
  // loading.
  const states = [[loading], [loaded], [failed]].map((sources) => filterDependencyState(true, sources))
  const both = combineFilterDependencies(...states)
  expect(both).toMatchObject({ pending: false, error: true, unresolved: true })
  both.retry()
  expect([failed, loading, loaded].map(({ refetch }) => refetch.mock.calls.length)).toEqual([1, 0, 0])
})
