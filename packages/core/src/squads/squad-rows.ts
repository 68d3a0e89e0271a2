/*
 * Decides which squads a list shows, in what order, and who may manage them. The list functions
 * return new arrays and leave their input unchanged, so they can be chained: scope, then filters,
 * then sorting.
 */
import type { SortDirection } from '../collections/create-collection-view-store.ts'
import { passesFilter } from '../collections/passes-filter.ts'
import { timeOf } from '../lib/time-of.ts'
import type { Squad } from '../types/agent.ts'
import type { SquadFilters, SquadScope, SquadSortField } from './squads-view-store.ts'

/**
 * A member_count of 0 is kept, because ?? passes over only null and undefined. Without a count,
 * the length of the preview stands in, then 0.
 */
export const squadMemberCount = ({ member_count, member_preview }: Squad): number =>
  member_count ?? member_preview?.length ?? 0

/** Archived squads stay in the list, because older records refer to them. No scope shows them. */
export const squadsInScope = (squads: readonly Squad[], scope: SquadScope, userId: string | null): Squad[] =>
  squads.filter(
    ({ archived_at, creator_id }) => !archived_at && (scope === 'all' || (userId !== null && creator_id === userId)),
  )

/** Whether the person can change or archive a squad, and read its instructions for agents. */
export const canManageSquad = (
  { creator_id }: Pick<Squad, 'creator_id'>,
  { userId, isAdmin }: { userId: string | null; isAdmin: boolean },
): boolean => isAdmin || (userId !== null && creator_id === userId)

export const filterSquads = (squads: readonly Squad[], { leaders, creators }: SquadFilters): Squad[] =>
  squads.filter(({ leader_id, creator_id }) => passesFilter(leaders, leader_id) && passesFilter(creators, creator_id))

export function sortSquads(squads: readonly Squad[], field: SquadSortField, direction: SortDirection): Squad[] {
  const factor = direction === 'asc' ? 1 : -1
  const byName = (a: Squad, b: Squad) => a.name.localeCompare(b.name)
  const orders: Record<SquadSortField, (a: Squad, b: Squad) => number> = {
    name: (a, b) => factor * byName(a, b),
    // Equal sizes give 0 or -0, both falsy, so the name decides. The factor is left out there,
    // which keeps names ascending while sizes descend.
    members: (a, b) => factor * (squadMemberCount(a) - squadMemberCount(b)) || byName(a, b),
    created: (a, b) => factor * (timeOf(a.created_at) - timeOf(b.created_at)),
  }
  // A field without an entry falls back to name order.
  return squads.toSorted(orders[field] ?? orders.name)
}
