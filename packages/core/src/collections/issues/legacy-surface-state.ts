import { isRecord } from '../../lib/is-record.ts'
import {
  DEFAULT_CARD_PROPERTIES,
  DEFAULT_HIDDEN_STATUSES,
  type IssueViewState,
} from '../../issues/stores/view-state.ts'

/** Older versions showed every property on cards by default. */
const isLegacyCardDefault = (stored: unknown): boolean =>
  isRecord(stored) && Object.keys(DEFAULT_CARD_PROPERTIES).every((key) => stored[key] === true)

/** Replaces old defaults by the current ones. Saved views are kept unchanged, because somebody chose their settings. */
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
