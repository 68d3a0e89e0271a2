/*
 * Turns the values of the built-in filter fields into chips. Each field's values are read and
 * compared with the baseline, and those that remain go to one of two describers, for people or for
 * other options, which return a short text and icons. The describers are hooks that return plain
 * functions: the hooks run once per render in a fixed order, and the functions can then be called
 * in a loop or a condition.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import { parseActorValue } from '@quorvel/core/issues/filters/actor-value.ts'
import {
  FILTER_NONE_VALUE,
  type FilterDimension,
  NEGATABLE_FILTER_DIMENSIONS,
  simpleFieldValues,
} from '@quorvel/core/issues/filters/dimensions.ts'
import type { IssueFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { FILTER_FIELD_ICON, useFilterFieldLabels } from '../filter-fields.tsx'
import { useFilterValueCatalog } from '../use-filter-value-catalog.tsx'
import type { FilterChip } from './chip-span.tsx'
import { sameValues } from './same-values.ts'
import { summarize } from './summarize.ts'
import { AvatarStack, IconStack } from './value-icons.tsx'

/**
 * Limits the icons of options only. `AvatarStack` has its own limit.
 */
const MAX_ICONS = 3

/** Returns the chips of the built-in fields, such as status and assignee. */
export function useDimensionChips(
  filters: IssueFilterFields,
  baseline: IssueViewBaseline | null,
  onReset: (dimension: FilterDimension) => void,
): FilterChip[] {
  const labels = useFilterFieldLabels()
  const describePeople = useDescribePeople()
  const describeOptions = useDescribeOptions(filters)
  return NEGATABLE_FILTER_DIMENSIONS.flatMap((dimension) => {
    const values = simpleFieldValues(filters, dimension)
    const negated = filters.negatedFilters.includes(dimension)
    // The operator counts as well as the values. If the baseline has status A and B, then B and A
    // give no chip, but "is not" A and B does. Without a baseline, the first comparison is false,
    // so nothing is fixed and `baseline.raw` isn't read.
    const isFixed =
      baseline?.negated.has(dimension) === negated && sameValues(values, simpleFieldValues(baseline.raw, dimension))
    // `flatMap` drops the empty array, so the field leaves no gap in the list.
    if (values.length === 0 || isFixed) return []
    const Icon = FILTER_FIELD_ICON[dimension]
    return {
      key: dimension,
      icon: <Icon size={14} />,
      label: labels[dimension],
      ...(dimension === 'assignee' || dimension === 'creator'
        ? describePeople(values)
        : describeOptions(dimension, values)),
      negated,
      onRemove: () => onReset(dimension),
    }
  })
}

type Description = Pick<FilterChip, 'value' | 'valueIcons'>

function useDescribePeople(): (values: readonly string[]) => Description {
  const { t } = useT('issues')
  const { getActorName, hasActor } = useActorName()
  // Returns undefined for a value without a known person, which `summarize` counts but doesn't
  // name. Only a definite `false` from `hasActor` means unknown; with any other answer, the name
  // is still requested.
  const nameOf = (value: string) => {
    if (value === FILTER_NONE_VALUE) return t(($) => $.filters.no_assignee)
    const actor = parseActorValue(value)
    return actor && hasActor(actor.type, actor.id) !== false ? getActorName(actor.type, actor.id) : undefined
  }
  return (values) => {
    const actors = values.flatMap((value) => parseActorValue(value) ?? [])
    // For example, the names Ann, undefined, Ben and Cy become "Ann, Ben +2": two are named, and
    // the other two are counted, whether known or not.
    const value = summarize(
      values.map(nameOf),
      t(($) => $.filters.value_gone),
    )
    return { value, valueIcons: actors.length > 0 && <AvatarStack actors={actors} /> }
  }
}

function useDescribeOptions({
  projectFilters,
  labelFilters,
}: IssueFilterFields): (dimension: FilterDimension, values: readonly string[]) => Description {
  const { t } = useT('issues')
  // Only a project or label filter sets this flag, so without one the catalog isn't asked to load
  // more for the chips.
  const optionsOf = useFilterValueCatalog(projectFilters.length > 0 || labelFilters.length > 0)
  return (dimension, values) => {
    const options = optionsOf(dimension)
    // Keeps one entry per value, undefined if no option matches. Dropping those here would make
    // the number in the summary too low.
    const chosen = values.map((value) => options.find((option) => option.value === value))
    const icons = dimension === 'dueDate' ? [] : chosen.flatMap((option) => option?.icon ?? [])
    return {
      value: summarize(
        chosen.map((option) => option?.label),
        // Without options, they are still loading.
        options.length > 0 ? t(($) => $.filters.value_gone) : '',
      ),
      valueIcons: icons.length > 0 && <IconStack icons={icons.slice(0, MAX_ICONS)} />,
    }
  }
}
