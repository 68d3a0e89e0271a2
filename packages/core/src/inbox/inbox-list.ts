import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { inboxKeys } from './keys.ts'

/** The live notifications, not the archived ones. */
export const inboxListOptions = (ws: string) =>
  queryOptions({ queryKey: inboxKeys.list(ws), queryFn: () => api.listInbox(), enabled: ws !== '' })
