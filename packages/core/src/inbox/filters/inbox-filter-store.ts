import { hashKey } from '@tanstack/react-query'
import { registerDraftCleanup } from '../../drafts/draft-cleanup.ts'
import { isRecord, recordOf } from '../../lib/is-record.ts'
import { omit } from '../../lib/omit.ts'
import { createDeviceStore } from '../../platform/device-store.ts'
import {
  activeInboxFilterKeys,
  EMPTY_INBOX_FILTERS,
  INBOX_DIMENSION_FIELD,
  INBOX_ISSUE_FIELD_DIMENSIONS,
  type InboxListDimension,
  sanitizeInboxFilters,
  withoutInboxFilter,
  type InboxDimension,
  type InboxFilters,
} from './inbox-filters.ts'

const STORAGE_KEY = 'quorvel_inbox_filters'

type FiltersByWorkspace = Readonly<Record<string, InboxFilters>>

interface InboxFilterState {
  /** By workspace id. Workspaces without filters have no entry. */
  filtersByWorkspace: FiltersByWorkspace
}

/** Each action changes one workspace. Selecting the current value of `received` or `agent` again clears it. */
interface InboxFilterActions {
  toggleFilterValue: (ws: string, dimension: InboxListDimension, value: string) => void
  toggleStatusFilter: (ws: string, status: string) => void
  togglePriorityFilter: (ws: string, priority: string) => void
  toggleActorFilter: (ws: string, actorKey: string) => void
  setFilterNegated: (ws: string, dimension: InboxListDimension, negated: boolean) => void
  toggleUnreadOnly: (ws: string) => void
  setReceived: (ws: string, received: NonNullable<InboxFilters['received']>) => void
  setAgent: (ws: string, agent: NonNullable<InboxFilters['agent']>) => void
  clearFilter: (ws: string, dimension: InboxDimension) => void
  clearPriorityFilters: (ws: string) => void
  clearIssueFieldFilters: (ws: string) => void
  clearFilters: (ws: string) => void
}

const isEmptyInboxFilters = (filters: InboxFilters) => activeInboxFilterKeys(filters).length === 0

/**
 * Changes one workspace's filters. Returns the same state if nothing changes, so that lists don't rerender. An "is not"
 * that was selected before any value is kept until its dimension is cleared.
 */
function updateInboxFilterEntry<State extends InboxFilterState>(
  state: State,
  ws: string,
  change: (filters: InboxFilters) => InboxFilters,
): State | InboxFilterState {
  const { filtersByWorkspace } = state
  const current = filtersByWorkspace[ws] ?? EMPTY_INBOX_FILTERS
  const next = change(current)
  if (next === current) return state
  if (!isEmptyInboxFilters(next) || next.negated.length > 0)
    return { filtersByWorkspace: { ...filtersByWorkspace, [ws]: next } }
  return ws in filtersByWorkspace ? { filtersByWorkspace: omit(filtersByWorkspace, [ws]) } : state
}

/**
 * Validates stored filters. Unchanged entries keep their identity, because an open row is kept in the list only while
 * the filters are the same object.
 */
export function readStoredInboxFilters(stored: unknown, held: FiltersByWorkspace): FiltersByWorkspace {
  const entries = Object.entries(recordOf(stored)).map(([ws, entry]) => {
    const filters = sanitizeInboxFilters(entry)
    const before = held[ws]
    return [ws, before && hashKey([before]) === hashKey([filters]) ? before : filters] as const
  })
  return Object.fromEntries(entries.filter(([, filters]) => !isEmptyInboxFilters(filters)))
}

const clearIfActive = (filters: InboxFilters, dimension: InboxListDimension) =>
  filters[INBOX_DIMENSION_FIELD[dimension]].length > 0 ? withoutInboxFilter(filters, dimension) : filters

/** The inbox filters of each workspace, stored on this device. */
export const useInboxFilterStore = createDeviceStore<InboxFilterState & InboxFilterActions, InboxFilterState>(
  (set) => {
    const update = (ws: string, change: (filters: InboxFilters) => InboxFilters) =>
      set((state) => updateInboxFilterEntry(state, ws, change))
    const toggle = (ws: string, dimension: InboxListDimension, value: string) =>
      update(ws, (filters) => {
        const field = INBOX_DIMENSION_FIELD[dimension]
        const values = filters[field]
        const next = values.includes(value) ? values.filter((held) => held !== value) : [...values, value]
        return { ...filters, [field]: next }
      })
    return {
      filtersByWorkspace: {},
      toggleFilterValue: toggle,
      toggleStatusFilter: (ws, status) => toggle(ws, 'status', status),
      togglePriorityFilter: (ws, priority) => toggle(ws, 'priority', priority),
      toggleActorFilter: (ws, actorKey) => toggle(ws, 'actor', actorKey),
      setFilterNegated: (ws, dimension, negated) =>
        update(ws, (filters) => {
          if (filters.negated.includes(dimension) === negated) return filters
          const others = filters.negated.filter((held) => held !== dimension)
          return { ...filters, negated: negated ? [...others, dimension] : others }
        }),
      toggleUnreadOnly: (ws) => update(ws, (filters) => ({ ...filters, unreadOnly: !filters.unreadOnly })),
      setReceived: (ws, received) =>
        update(ws, (filters) => ({ ...filters, received: filters.received === received ? null : received })),
      setAgent: (ws, agent) => update(ws, (filters) => ({ ...filters, agent: filters.agent === agent ? null : agent })),
      clearFilter: (ws, dimension) => update(ws, (filters) => withoutInboxFilter(filters, dimension)),
      clearPriorityFilters: (ws) => update(ws, (filters) => clearIfActive(filters, 'priority')),
      clearIssueFieldFilters: (ws) =>
        update(ws, (filters) => INBOX_ISSUE_FIELD_DIMENSIONS.reduce(clearIfActive, filters)),
      clearFilters: (ws) =>
        set((state) =>
          ws in state.filtersByWorkspace ? { filtersByWorkspace: omit(state.filtersByWorkspace, [ws]) } : state,
        ),
    }
  },
  {
    name: STORAGE_KEY,
    version: 1,
    partialize: ({ filtersByWorkspace }) => ({ filtersByWorkspace }),
    merge: (stored, current) => ({
      ...current,
      filtersByWorkspace: readStoredInboxFilters(
        isRecord(stored) ? stored['filtersByWorkspace'] : undefined,
        current.filtersByWorkspace,
      ),
    }),
  },
)

// They would hide notifications of the next person who signs in.
registerDraftCleanup({
  storageKey: STORAGE_KEY,
  workspaceScoped: false,
  resetInMemory: () => useInboxFilterStore.setState({ filtersByWorkspace: {} }),
})

/** The workspace's stored filters. Lists pass them through `effectiveInboxFilters` before they apply them. */
export const useInboxFilters = (ws: string): InboxFilters =>
  useInboxFilterStore((state) => state.filtersByWorkspace[ws] ?? EMPTY_INBOX_FILTERS)
