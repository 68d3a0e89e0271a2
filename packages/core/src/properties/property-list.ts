import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Property } from '../api/endpoints/catalog.ts'
import type { Issue } from '../types/issue.ts'
import { propertyKeys } from './keys.ts'

/** Custom properties of a workspace that aren't archived, in display order. */
export const propertyListOptions = (ws: string) =>
  queryOptions({
    queryKey: propertyKeys.list(ws),
    queryFn: () => api.listProperties(),
    select: ({ properties }) => properties,
    enabled: ws !== '',
  })

/**
 * All custom properties, including archived ones, with the number of issues that use each. Only for the settings,
 * because counting is slow.
 */
export const propertyUsageListOptions = (ws: string) =>
  queryOptions({
    queryKey: propertyKeys.withUsage(ws),
    queryFn: () => api.listProperties(true, { includeUsage: true }),
    select: ({ properties }) => properties,
    enabled: ws !== '',
  })

const none: Property[] = []

/** Properties to show on an issue. Includes archived ones only if the issue has a value for one. */
export function usePropertiesOfIssue(ws: string, { properties = {} }: Pick<Issue, 'properties'>): Property[] {
  const { data: inUse } = useQuery(propertyListOptions(ws))
  const hasOther = inUse !== undefined && Object.keys(properties).some((id) => !inUse.some((known) => known.id === id))
  const { data: all } = useQuery({
    queryKey: propertyKeys.withArchived(ws),
    queryFn: () => api.listProperties(true),
    select: (answer) => answer.properties,
    enabled: hasOther,
  })
  return (hasOther ? all : undefined) ?? inUse ?? none
}
