import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import type { IssueGrouping } from '@quorvel/core/issues/stores/view-state.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { useQuery } from '@tanstack/react-query'

interface BoardGrouping {
  grouping: IssueGrouping
  /** The property by whose options the board is grouped. */
  property?: Property
}

/**
 * Returns the field by which a board is grouped. If the chosen property was deleted or isn't a single choice, the board is grouped by
 * status.
 */
export function useBoardGrouping(chosen: IssueGrouping): BoardGrouping {
  const propertyId = propertyIdFromViewKey(chosen)
  const { data: properties } = useQuery({ ...propertyListOptions(useWorkspaceId()), enabled: propertyId !== null })
  if (propertyId === null) return { grouping: chosen }
  const property = properties?.find(({ id, type }) => id === propertyId && type === 'select')
  return property ? { grouping: chosen, property } : { grouping: 'status' }
}
