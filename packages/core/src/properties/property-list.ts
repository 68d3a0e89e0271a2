import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { propertyKeys } from './keys.ts'

/** The custom properties of a workspace that are in use, in the order in which they are shown. */
export const propertyListOptions = (ws: string) =>
  queryOptions({
    queryKey: propertyKeys.list(ws),
    queryFn: () => api.listProperties(),
    select: ({ properties }) => properties,
    enabled: ws !== '',
  })
