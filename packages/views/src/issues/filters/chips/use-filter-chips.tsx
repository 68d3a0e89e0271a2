import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { withDimensionReset } from '@quorvel/core/issues/filters/clear-dimension.ts'
import {
  type FilterDimension,
  NEGATABLE_FILTER_DIMENSIONS,
  simpleFieldValues,
} from '@quorvel/core/issues/filters/dimensions.ts'
import { parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import { FILTER_FIELDS, type IssueFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import {
  advancedFilterSignature,
  countAdvancedConditions,
  propertyFilterField,
} from '@quorvel/core/issues/filters/filter-tree.ts'
import { propertyFilterValueKey } from '@quorvel/core/issues/filters/property-filter.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import type { IssueDateFilter, IssueViewStoreState } from '@quorvel/core/issues/stores/view-state.ts'
import { formatDateOnly } from '@quorvel/core/lib/dates.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { useQuery } from '@tanstack/react-query'
import { Bot, CalendarDays, ListTree, Mail, SlidersHorizontal } from 'lucide-react'
import { useCallback } from 'react'
import { useShallow } from 'zustand/shallow'
import { PropertyIcon } from '../../../properties/property-icon.tsx'
import { useViewStore, useViewStoreApi } from '../../surface/context/view-store.tsx'
import { FILTER_FIELD_ICON, useFilterFieldLabels } from '../filter-fields.tsx'
import { useFilterValueCatalog } from '../use-filter-value-catalog.tsx'
import { usePropertyValueName } from '../use-property-value-name.ts'
import type { FilterChip } from './chip-span.tsx'
import { summarize } from './summarize.ts'
import { AvatarStack, DotStack, IconStack } from './value-icons.tsx'

export interface FilterChips {
  chips: FilterChip[]
  hasAny: boolean
  /** Resets the filters to those of the open built-in view, or removes all. */
  clearAll: () => void
}

const filterFieldsOf = (state: IssueViewStoreState) =>
  Object.fromEntries(FILTER_FIELDS.map((field) => [field, state[field]])) as unknown as IssueFilterFields

/** Returns the page's filters, except those that this page ignores or that define the open view. */
export const useFilterFields = (): IssueFilterFields => useViewStore(useShallow(filterFieldsOf))

const ICON_SIZE = 14
const sameValues = (one: readonly string[], other: readonly string[]) =>
  one.length === other.length && one.every((value) => other.includes(value))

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
  const labels = useFilterFieldLabels()
  const { getActorName, hasActor } = useActorName()
  const actorName = useCallback(
    ({ type, id }: ActorRef) => (hasActor(type, id) === false ? undefined : getActorName(type, id)),
    [getActorName, hasActor],
  )
  const nameOfMember = usePropertyValueName(actorName)
  const optionsOf = useFilterValueCatalog(filters.projectFilters.length > 0 || filters.labelFilters.length > 0)
  const propertyIds = Object.keys(filters.propertyFilters)
  const { data: properties } = useQuery({
    ...propertyListOptions(useWorkspaceId()),
    enabled: propertyIds.length > 0,
  })

  const reset = (key: string) => {
    const { clearFilterDimension, resetFiltersTo } = store.getState()
    if (baseline) resetFiltersTo(withDimensionReset(filterFieldsOf(store.getState()), key, baseline))
    else clearFilterDimension(key)
  }

  const dimensionChip = (dimension: FilterDimension): FilterChip[] => {
    const values = simpleFieldValues(filters, dimension)
    const negated = filters.negatedFilters.includes(dimension)
    const isFixed =
      baseline?.negated.has(dimension) === negated && sameValues(values, simpleFieldValues(baseline.raw, dimension))
    if (values.length === 0 || isFixed) return []
    const Icon = FILTER_FIELD_ICON[dimension]
    const options = optionsOf(dimension)
    const chosen = values.map((value) => options.find((option) => option.value === value))
    const actors = values.flatMap((value) => parseActorValue(value) ?? [])
    const isOfActors = dimension === 'assignee' || dimension === 'creator'
    return [
      {
        key: dimension,
        icon: <Icon size={ICON_SIZE} />,
        label: labels[dimension],
        value: summarize(
          values.map((value, index) => {
            const actor = isOfActors && parseActorValue(value)
            return actor ? actorName(actor) : chosen[index]?.label
          }),
        ),
        valueIcons: isOfActors
          ? actors.length > 0 && <AvatarStack actors={actors} />
          : dimension !== 'dueDate' &&
            chosen.some(Boolean) && <IconStack icons={chosen.flatMap((option) => option?.icon ?? []).slice(0, 3)} />,
        negated,
        onRemove: () => reset(dimension),
      },
    ]
  }

  const propertyChip = (id: string): FilterChip[] => {
    const members = filters.propertyFilters[id] ?? []
    const fixed = baseline?.property.get(id)
    const keys = members.map(propertyFilterValueKey)
    // While the properties are loading, it is unknown whether this one was deleted.
    if (members.length === 0 || !properties || (fixed && sameValues(keys, [...fixed]))) return []
    const property = properties.find((known) => known.id === id)
    const colors = property?.config.options.flatMap((option) => (keys.includes(option.id) ? option.color : [])) ?? []
    return [
      {
        key: propertyFilterField(id),
        icon: property ? <PropertyIcon property={property} /> : <SlidersHorizontal size={ICON_SIZE} />,
        label: property?.name ?? t(($) => $.filters.advanced_unknown_property),
        value: summarize(members.map((member) => property && nameOfMember(property, member))),
        valueIcons: colors.length > 0 && <DotStack colors={colors} />,
        negated: false,
        onRemove: () => reset(propertyFilterField(id)),
      },
    ]
  }

  const plain = (isOn: boolean, chip: Omit<FilterChip, 'negated'>): FilterChip[] =>
    isOn ? [{ ...chip, negated: false }] : []
  const { advancedFilter, agentRunningFilter, agentIdleFilter, unreadFilter } = filters
  const ruleCount = countAdvancedConditions(advancedFilter)
  const isTreeFixed =
    baseline !== null &&
    advancedFilterSignature(advancedFilter) === advancedFilterSignature(baseline.raw.advancedFilter)

  const chips = [
    ...NEGATABLE_FILTER_DIMENSIONS.flatMap(dimensionChip),
    ...plain((agentRunningFilter && !baseline?.agentRunning) || (agentIdleFilter && !baseline?.agentIdle), {
      key: 'agentRunning',
      icon: <Bot size={ICON_SIZE} />,
      label: t(($) => $.filters.section_agent_status),
      value: agentRunningFilter ? t(($) => $.filters.agent_status_running) : t(($) => $.filters.agent_status_idle),
      onRemove: () =>
        store.getState().resetFiltersTo({
          agentRunningFilter: baseline?.agentRunning ?? false,
          agentIdleFilter: baseline?.agentIdle ?? false,
        }),
    }),
    ...plain(unreadFilter && !baseline?.unread, {
      key: 'unread',
      icon: <Mail size={ICON_SIZE} />,
      label: t(($) => $.filters.section_read_state),
      value: t(($) => $.filters.read_state_unread),
      onRemove: () => store.getState().resetFiltersTo({ unreadFilter: false }),
    }),
    ...plain(dateFilter !== null, {
      key: 'date',
      icon: <CalendarDays size={ICON_SIZE} />,
      label: t(($) => $.filters.section_date),
      value: dateFilter ? dateFilterText(dateFilter, t, locale) : '',
      onRemove: () => onDateFilterChange?.(null),
    }),
    ...propertyIds.flatMap(propertyChip),
    ...plain(ruleCount > 0 && !isTreeFixed, {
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
    clearAll: () => {
      const { clearFilters, resetFiltersTo } = store.getState()
      if (baseline) resetFiltersTo(baseline.raw)
      else clearFilters()
      onDateFilterChange?.(null)
    },
  }
}

/** Formats a date filter, for example "Created: Jan 5 - Jan 9". */
function dateFilterText({ field, from, to }: IssueDateFilter, t: ReturnType<typeof useT>['t'], locale: string): string {
  const name = field === 'created_at' ? t(($) => $.filters.date_created) : t(($) => $.filters.date_updated)
  const days = [...new Set([from, to])].map((day) => formatDateOnly(day, { month: 'short', day: 'numeric' }, locale))
  return `${name}: ${days.join(' - ')}`
}
