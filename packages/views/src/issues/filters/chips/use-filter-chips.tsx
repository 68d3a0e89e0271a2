/*
 * Gathers the active filters of an issue view into one list of chips, with callbacks that undo
 * them. The values come from the view store, except the date filter, which the caller owns and
 * passes in with its setter. Filters that the baseline already contains get no chip, and removing
 * a chip goes back to the baseline where there is one. The chips are built while rendering, but
 * their callbacks read the store when they are called, so they don't work with old state.
 */
import { withDimensionReset } from '@quorvel/core/issues/filters/clear-dimension.ts'
import { FILTER_FIELDS, type IssueFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import { advancedFilterSignature, countAdvancedConditions } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueDateFilter, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { Bot, CalendarDays, ListTree, Mail } from 'lucide-react'
import { useShallow } from 'zustand/shallow'
import { useViewStore, useViewStoreApi } from '../../surface/context/view-store.tsx'
import type { FilterChip } from './chip-span.tsx'
import { useDimensionChips } from './use-dimension-chips.tsx'
import { usePropertyChips } from './use-property-chips.tsx'

export interface FilterChips {
  chips: FilterChip[]
  /**
   * Counts the chips before a caller hides any, so `FilterChipsBar` works out its own.
   */
  hasAny: boolean
  /** Resets the filters to those of the open built-in view, or removes all. */
  clearAll: () => void
}

/**
 * Builds a new object at each call. The cast is needed because `Object.fromEntries` loses which
 * field has which type.
 */
const filterFieldsOf = (state: IssueViewStoreState) =>
  Object.fromEntries(FILTER_FIELDS.map((field) => [field, state[field]])) as unknown as IssueFilterFields

/**
 * `useShallow` returns the previous object while all fields are the same. Without it, each change
 * in the store would look like a change of the filters.
 */
export const useFilterFields = (): IssueFilterFields => useViewStore(useShallow(filterFieldsOf))

const ICON_SIZE = 14

/** Returns a chip for each filter that differs from the open built-in view. */
export function useFilterChips(
  dateFilter: IssueDateFilter | null = null,
  onDateFilterChange?: (filter: IssueDateFilter | null) => void,
  baseline: IssueViewBaseline | null = null,
): FilterChips {
  const { t } = useT('issues')
  const locale = useLocale()
  const store = useViewStoreApi()
  const filters = useFilterFields()
  // With a baseline, `withDimensionReset` gets the current fields and the key, and its result is
  // stored. Without one, the store clears the dimension itself. The fields are read again here, so
  // that changes since the last render aren't lost.
  const reset = (key: string) => {
    const { clearFilterDimension, resetFiltersTo } = store.getState()
    if (baseline) resetFiltersTo(withDimensionReset(filterFieldsOf(store.getState()), key, baseline))
    else clearFilterDimension(key)
  }

  const { advancedFilter, agentRunningFilter, agentIdleFilter, unreadFilter } = filters
  const ruleCount = countAdvancedConditions(advancedFilter)
  // Compares signatures, because two trees with the same conditions can be different objects.
  const isTreeFixed =
    baseline !== null &&
    advancedFilterSignature(advancedFilter) === advancedFilterSignature(baseline.raw.advancedFilter)
  // The array's order is the order of the chips. Two of the entries are hooks, so they must stay
  // outside conditions and callbacks.
  const chips = [
    ...useDimensionChips(filters, baseline, reset),
    ...chipIf((agentRunningFilter && !baseline?.agentRunning) || (agentIdleFilter && !baseline?.agentIdle), {
      key: 'agentRunning',
      icon: <Bot size={ICON_SIZE} />,
      label: t(($) => $.filters.section_agent_status),
      value: agentRunningFilter ? t(($) => $.filters.agent_status_running) : t(($) => $.filters.agent_status_idle),
      // Both agent states share this chip, so both are reset. If the baseline has only idle and
      // running was added, this turns running off and leaves idle on.
      onRemove: () =>
        store.getState().resetFiltersTo({
          agentRunningFilter: baseline?.agentRunning ?? false,
          agentIdleFilter: baseline?.agentIdle ?? false,
        }),
    }),
    ...chipIf(unreadFilter && !baseline?.unread, {
      key: 'unread',
      icon: <Mail size={ICON_SIZE} />,
      label: t(($) => $.filters.section_read_state),
      value: t(($) => $.filters.read_state_unread),
      // Needs no baseline value: the chip exists only if the baseline doesn't filter by unread.
      onRemove: () => store.getState().resetFiltersTo({ unreadFilter: false }),
    }),
    ...chipIf(dateFilter !== null, {
      key: 'date',
      icon: <CalendarDays size={ICON_SIZE} />,
      label: t(($) => $.filters.section_date),
      value: dateFilter ? dateFilterText(dateFilter, t, locale) : '',
      onRemove: () => onDateFilterChange?.(null),
    }),
    ...usePropertyChips(filters, baseline, reset),
    ...chipIf(ruleCount > 0 && !isTreeFixed, {
      key: 'advanced',
      icon: <ListTree size={ICON_SIZE} />,
      label: t(($) => $.filters.advanced_title),
      value: t(($) => $.filters.rule_count, { count: ruleCount }),
      onRemove: () => store.getState().setAdvancedFilter(baseline?.raw.advancedFilter ?? null),
    }),
  ]
  return {
    chips,
    hasAny: chips.length > 0,
    // The date filter isn't in the store, so it has to be cleared separately.
    clearAll: () => {
      store.getState().clearFilters(baseline)
      onDateFilterChange?.(null)
    },
  }
}

/**
 * The chip is built even if it isn't used, so its fields must cope with an inactive filter. That
 * is why the date chip checks `dateFilter` again for its value.
 */
const chipIf = (isActive: boolean, chip: Omit<FilterChip, 'negated'>): FilterChip[] =>
  isActive ? [{ ...chip, negated: false }] : []

/** Formats a date filter, for example "Created: Jan 5 - Jan 9". */
function dateFilterText({ field, from, to }: IssueDateFilter, t: ReturnType<typeof useT>['t'], locale: string): string {
  const name = field === 'created_at' ? t(($) => $.filters.date_created) : t(($) => $.filters.date_updated)
  // The set merges equal days: from and to on Jan 5 give "Jan 5" instead of "Jan 5 - Jan 5".
  const days = [...new Set([from, to])].map((day) => formatDateOnly(day, { month: 'short', day: 'numeric' }, locale))
  return `${name}: ${days.join(' - ')}`
}
