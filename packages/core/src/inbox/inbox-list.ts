import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { InboxItem } from '../types/inbox.ts'
import { inboxKeys } from './keys.ts'

const isLive = ({ archived }: InboxItem) => !archived
const selectLive = (items: InboxItem[]) => (items.every(isLive) ? items : items.filter(isLive))

/** The live notifications. One that is being archived has left them already. */
export const inboxListOptions = (ws: string) =>
  queryOptions({
    queryKey: inboxKeys.list(ws),
    queryFn: () => api.listInbox(),
    select: selectLive,
    enabled: ws !== '',
  })

/** The issues that were put off, soonest back first. */
export const snoozedInboxOptions = (ws: string) =>
  queryOptions({ queryKey: inboxKeys.snoozed(ws), queryFn: () => api.listSnoozedInbox(), enabled: ws !== '' })
