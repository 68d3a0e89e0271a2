/*
 * Defines the squad list's scopes, sort fields and filters, and creates the view store with its
 * defaults: all squads, sorted by name, with the creator column hidden.
 */
import { createCollectionViewStore } from '../collections/create-collection-view-store.ts'

export const SQUAD_SCOPES = ['mine', 'all'] as const
export type SquadScope = (typeof SQUAD_SCOPES)[number]

export type SquadSortField = 'name' | 'members' | 'created'

/**
 * Also the source of the SquadFilters type, so a filter added here appears there too.
 */
const emptyFilters = {
  /** Agent ids. */
  leaders: [] as string[],
  /** User ids. */
  creators: [] as string[],
}
export type SquadFilters = typeof emptyFilters

const initialScope: { scope: SquadScope } = { scope: 'all' }

/** View settings of the squads page. */
export const useSquadsViewStore = createCollectionViewStore({
  name: 'quorvel_squads_view',
  defaultSortField: 'name',
  sortDefaultDirection: { name: 'asc', members: 'desc', created: 'desc' },
  defaultHiddenColumns: ['creator'],
  emptyFilters,
  extraState: initialScope,
  extraActions: (set) => ({ setScope: (scope: SquadScope) => set({ scope }) }),
})
