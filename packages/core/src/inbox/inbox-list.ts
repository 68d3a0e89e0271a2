import { queryOptions } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import type { InboxItem } from '../types/inbox.ts'
import { inboxKeys } from './keys.ts'

const isLive = ({ archived }: InboxItem) => !archived
const selectLive = (items: InboxItem[]) => (items.every(isLive) ? items : items.filter(isLive))

/** The live notifications. Rows are removed as soon as archiving starts. */
export const inboxListOptions = (ws: string) =>
  queryOptions({
    queryKey: inboxKeys.list(ws),
    queryFn: () => api.listInbox(),
    select: selectLive,
    enabled: ws !== '',
  })

/** Snoozed issues, sorted by the end of the snooze. */
export const snoozedInboxOptions = (ws: string) =>
  queryOptions({ queryKey: inboxKeys.snoozed(ws), queryFn: () => api.listSnoozedInbox(), enabled: ws !== '' })
