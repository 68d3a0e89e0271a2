import type { Property } from '@quorvel/core/api/endpoints/catalog.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { propertyListOptions } from '@quorvel/core/properties/property-list.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

const none: Property[] = []

/** Returns the workspace's custom properties in order and by id. */
export function useProperties() {
  const { data: properties = none } = useQuery(propertyListOptions(useWorkspaceId()))
  return useMemo(
    () => ({ properties, propertyById: new Map(properties.map((property) => [property.id, property])) }),
    [properties],
  )
}
