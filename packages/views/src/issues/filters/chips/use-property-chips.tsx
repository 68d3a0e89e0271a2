/*
 * Builds the chips for filters on custom properties, which are stored by property ID. The IDs are
 * looked up in the workspace's property list, which supplies the name, the icon and the option
 * colors. As with the built-in fields, a filter that equals the baseline gets no chip, but these
 * chips are never negated.
 */
import { useActorName } from '@quorvel/core/actors/use-actor-name.ts'
import type { IssueFilterFields } from '@quorvel/core/issues/filters/filter-fields.ts'
import { propertyFilterField } from '@quorvel/core/issues/filters/filter-tree.ts'
import { propertyFilterValueKey } from '@quorvel/core/issues/filters/property-filter.ts'
import type { IssueViewBaseline } from '@quorvel/core/issues/filters/view-baseline.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import type { ActorRef } from '@quorvel/core/types/actor.ts'
import { useQuery } from '@tanstack/react-query'
import { SlidersHorizontal } from 'lucide-react'
import { useCallback } from 'react'
import { PropertyIcon } from '../../../properties/property-icon.tsx'
import { usePropertyValueName } from '../use-property-value-name.ts'
import type { FilterChip } from './chip-span.tsx'
import { sameValues } from './same-values.ts'
import { summarize } from './summarize.ts'
import { DotStack } from './value-icons.tsx'

/** Returns the chips of custom properties. There are none until the properties have loaded. */
export function usePropertyChips(
  { propertyFilters }: IssueFilterFields,
  baseline: IssueViewBaseline | null,
  onReset: (key: string) => void,
): FilterChip[] {
  const { t } = useT('issues')
  const { getActorName, hasActor } = useActorName()
  // Returns undefined for someone who is known to be gone, so that the summary can tell them from
  // people with a name.
  const actorName = useCallback(
    ({ type, id }: ActorRef) => (hasActor(type, id) === false ? undefined : getActorName(type, id)),
    [getActorName, hasActor],
  )
  const nameOfMember = usePropertyValueName(actorName)
  const filters = Object.entries(propertyFilters)
  // Without property filters, this hook doesn't request the list.
  const { data: properties } = useQuery({ ...propertyListOptions(useWorkspaceId()), enabled: filters.length > 0 })
  if (!properties) return []
  return filters.flatMap(([id, members]) => {
    const key = propertyFilterField(id)
    // Members are compared by their keys, in any order. A property that the baseline lacks has no
    // fixed values, so its chip is shown.
    const values = members.map(propertyFilterValueKey)
    const fixed = baseline?.property.get(id)
    if (members.length === 0 || (fixed && sameValues(values, [...fixed]))) return []
    // Can be undefined even after loading. The chip is still shown, with a general icon and label,
    // so that the filter can be seen and removed.
    const property = properties.find((known) => known.id === id)
    // Goes through the property's options, so the dots have the order of the options and not that
    // in which they were chosen.
    const colors = property?.config.options.flatMap((option) => (values.includes(option.id) ? option.color : [])) ?? []
    return {
      key,
      icon: property ? <PropertyIcon property={property} /> : <SlidersHorizontal size={14} />,
      label: property?.name ?? t(($) => $.filters.advanced_unknown_property),
      value: summarize(
        members.map((member) => property && nameOfMember(property, member)),
        property && t(($) => $.filters.value_gone),
      ),
      valueIcons: colors.length > 0 && <DotStack colors={colors} />,
      negated: false,
      // Passes the chip's key and not the bare property ID, because `onReset` takes keys of
      // built-in fields too.
      onRemove: () => onReset(key),
    }
  })
}
