import { propertyIdFromViewKey } from '@quorvel/core/issues/filters/filter-tree.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useViewStore } from '../../surface/context/view-store.tsx'
import { SORT_LABEL_KEY } from '../../grouping/sort-labels.ts'

/** Returns the name of the field by which cards are sorted. Undefined in manual order, in which users can move cards freely. */
export function useOrderLabel(): string | undefined {
  const { t } = useT('issues')
  const sortBy = useViewStore((state) => state.sortBy)
  const propertyId = propertyIdFromViewKey(sortBy)
  const { data: properties } = useQuery({ ...propertyListOptions(useWorkspaceId()), enabled: propertyId !== null })
  if (sortBy === 'position') return undefined
  const field =
    propertyId === null
      ? t(($) => $.display[SORT_LABEL_KEY[sortBy as keyof typeof SORT_LABEL_KEY]])
      : properties?.find(({ id }) => id === propertyId)?.name
  return t(($) => $.board.ordered_by, { field: field ?? '' })
}
