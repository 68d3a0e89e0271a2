/*
 * Configures the view store of the skills page through a shared factory, which receives the sort
 * fields with their starting directions, the hidden columns and the empty filters.
 */
import { createCollectionViewStore } from '../collections/create-collection-view-store.ts'

export type SkillSortField = 'name' | 'usedBy' | 'updated' | 'created'

/**
 * The casts matter because the exported filter type is derived from this value, and a bare empty
 * array says nothing about its elements.
 */
const emptyFilters = {
  /** "used" and "unused". */
  usage: [] as string[],
  origins: [] as string[],
  agents: [] as string[],
  /** User ids. */
  creators: [] as string[],
  labels: [] as string[],
}
export type SkillListFilters = typeof emptyFilters

/** View settings of the skills page. */
export const useSkillsViewStore = createCollectionViewStore({
  name: 'quorvel_skills_view',
  defaultSortField: 'name',
  sortDefaultDirection: { name: 'asc', usedBy: 'desc', updated: 'desc', created: 'desc' },
  defaultHiddenColumns: ['created'],
  emptyFilters,
})
