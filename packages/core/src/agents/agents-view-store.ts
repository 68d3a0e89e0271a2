import { createCollectionViewStore } from '../collections/create-collection-view-store.ts'

export const AGENT_SCOPES = ['mine', 'all', 'archived'] as const
export type AgentScope = (typeof AGENT_SCOPES)[number]

export type AgentSortField = 'name' | 'lastActive' | 'runs' | 'created'

const emptyFilters = {
  availability: [] as string[],
  /** Runtime ids. */
  runtimes: [] as string[],
  /** User ids. */
  owners: [] as string[],
  models: [] as string[],
  access: [] as string[],
}
export type AgentListFilters = typeof emptyFilters

const initialScope: { scope: AgentScope } = { scope: 'all' }

/** View settings of the agents page. The team panel opens the page with one of its scopes. */
export const useAgentsViewStore = createCollectionViewStore({
  name: 'quorvel_agents_view',
  defaultSortField: 'lastActive',
  sortDefaultDirection: { name: 'asc', lastActive: 'desc', runs: 'desc', created: 'desc' },
  defaultHiddenColumns: ['access', 'model', 'created'],
  emptyFilters,
  extraState: initialScope,
  extraActions: (set) => ({ setScope: (scope: AgentScope) => set({ scope }) }),
})

/** Returns "mine" if the stored scope is unknown, for example from another version. */
export const agentScopeOf = (stored: string): AgentScope => AGENT_SCOPES.find((scope) => scope === stored) ?? 'mine'
