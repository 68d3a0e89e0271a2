/*
 * Checks that saving a page's scope as a view and opening that view on the same page gives the
 * scope back unchanged.
 */
import type { IssueView } from '@quorvel/core/api/endpoints/views.ts'
import type { IssueSurfaceScope } from '@quorvel/core/issues/surface/query-plan.ts'
import { expect, it } from 'vitest'
import { scopeUnderView, scopeVariantOf } from './view-scope.ts'

it.each<{ scope: IssueSurfaceScope; variant: string | null }>([
  { scope: { type: 'workspace', actorKind: 'agents' }, variant: 'agents' },
  { scope: { type: 'workspace', actorKind: 'all' }, variant: null },
  { scope: { type: 'my', userId: 'mira', relation: 'involved' }, variant: 'involved' },
  { scope: { type: 'my', userId: 'mira', relation: 'all' }, variant: null },
])('saves a page as a view with the same issues: $scope.type, $variant', ({ scope, variant }) => {
  expect(scopeVariantOf(scope)).toBe(variant)
  // The cast is enough here, because `scopeUnderView` reads no field of the view other than
  // `scope_variant`.
  expect(scopeUnderView(scope, { scope_variant: variant } as IssueView)).toEqual(scope)
})
