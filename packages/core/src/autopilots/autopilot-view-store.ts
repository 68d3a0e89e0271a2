import { createCollectionViewStore } from '../collections/create-collection-view-store.ts'

export const AUTOPILOT_SCOPES = ['all', 'active', 'paused'] as const
export type AutopilotScope = (typeof AUTOPILOT_SCOPES)[number]

export type AutopilotSortField = 'name' | 'lastRun' | 'nextRun' | 'created'

const emptyFilters = {
  /** Actors in the same format as `creators`. */
  assignees: [] as string[],
  triggerKinds: [] as string[],
  modes: [] as string[],
  creators: [] as string[],
}
export type AutopilotFilters = typeof emptyFilters

/** The scope that the autopilots page shows at first. */
const initialScope: { scope: AutopilotScope } = { scope: 'all' }

export const useAutopilotsViewStore = createCollectionViewStore({
  name: 'quorvel_autopilots_view',
  defaultSortField: 'name',
  sortDefaultDirection: { name: 'asc', lastRun: 'desc', nextRun: 'asc', created: 'desc' },
  defaultHiddenColumns: ['mode', 'creator', 'created'],
  emptyFilters,
  extraState: initialScope,
  extraActions: (set) => ({ setScope: (scope: AutopilotScope) => set({ scope }) }),
})
