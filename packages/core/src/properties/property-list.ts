import { queryOptions, useQuery } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { Property } from '../api/endpoints/catalog.ts'
import type { Issue } from '../types/issue.ts'
import { propertyKeys } from './keys.ts'

/** The custom properties of a workspace that are in use, in the order in which they are shown. */
export const propertyListOptions = (ws: string) =>
  queryOptions({
    queryKey: propertyKeys.list(ws),
    queryFn: () => api.listProperties(),
    select: ({ properties }) => properties,
    enabled: ws !== '',
  })

/** Archived ones too, with how many issues use each. Only the settings need it: the server counts by looking at every issue. */
export const propertyUsageListOptions = (ws: string) =>
  queryOptions({
    queryKey: propertyKeys.withUsage(ws),
    queryFn: () => api.listProperties(true, { includeUsage: true }),
    select: ({ properties }) => properties,
    enabled: ws !== '',
  })

const none: Property[] = []

/** The properties of a workspace with those that are archived, if an issue still has a value for one. */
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
