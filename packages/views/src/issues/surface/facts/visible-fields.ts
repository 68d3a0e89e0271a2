import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import type { CardProperty, IssueViewState } from '@quorvel/core/issues/stores/view-state.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { PageFacts } from './page-facts.ts'

interface Settings extends Pick<IssueViewState, 'cardProperties' | 'cardPropertyIds'> {
  /** The field by which the view groups issues into columns or lanes. Null without grouping. */
  grouping: string | null
}

/** Returns the fields to show on cards. Leaves out the one that the column header already shows. */
export function visibleFields(
  { cardProperties, cardPropertyIds, grouping }: Settings,
  properties: readonly Property[],
): Pick<PageFacts, 'shows' | 'properties'> {
  const groupingProperty = grouping && propertyIdFromViewKey(grouping)
  const byId = new Map(properties.map((property) => [property.id, property]))
  return {
    shows: {
      ...(cardProperties as Record<CardProperty, boolean>),
      ...(grouping === 'assignee' && { assignee: false }),
      ...(grouping === 'project' && { project: false }),
    },
    properties: cardPropertyIds.filter((id) => id !== groupingProperty).flatMap((id) => byId.get(id) ?? []),
  }
}
