import { isRecord } from '../../lib/is-record.ts'
import {
  DEFAULT_CARD_PROPERTIES,
  DEFAULT_HIDDEN_STATUSES,
  type IssueViewState,
} from '../../issues/stores/view-state.ts'

/** Once every property stood on every card. */
const isLegacyCardDefault = (stored: unknown): boolean =>
  isRecord(stored) && Object.keys(DEFAULT_CARD_PROPERTIES).every((key) => stored[key] === true)

/** Brings settings that nobody chose up to today's defaults. A saved view was defined by somebody, and stays as it is. */
export function migrateLegacySurfaceState(surfaceKey: string, stored: unknown): Partial<IssueViewState> {
  const state = isRecord(stored) ? (stored as Partial<IssueViewState> & Record<string, unknown>) : {}
  if (surfaceKey.startsWith('view:')) return state
  const { sortBy = 'position', sortDirection = 'asc', cardProperties } = state
  const hidden = state.hiddenStatuses ?? state['hiddenStatusCategories']
  return {
    ...state,
    ...(sortBy === 'position' && sortDirection === 'asc' && { sortBy: 'updated_at', sortDirection: 'desc' }),
    ...(isLegacyCardDefault(cardProperties) && {
      cardProperties: { ...DEFAULT_CARD_PROPERTIES, project: !surfaceKey.startsWith('project:') },
    }),
    ...((!Array.isArray(hidden) || hidden.length === 0) && { hiddenStatuses: [...DEFAULT_HIDDEN_STATUSES] }),
  }
}
