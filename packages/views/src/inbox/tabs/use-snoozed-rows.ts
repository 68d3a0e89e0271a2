import { snoozedInboxOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { inboxListLoad, type InboxListLoad } from '@quorvel/core/inbox/section-list.ts'
import type { SnoozedInboxEntry } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'

export interface SnoozedInboxRows {
  /** The snoozed issues, sorted by the time at which they return. */
  rows: readonly SnoozedInboxEntry[]
  load: InboxListLoad
  retry: () => void
  isFetching: boolean
}

const nothing: readonly SnoozedInboxEntry[] = []

function stillAsleep(entries: readonly SnoozedInboxEntry[]): SnoozedInboxEntry[] {
  const now = Date.now()
  return entries
    .filter(({ snoozed_until }) => Date.parse(snoozed_until) > now)
    .toSorted((one, other) => Date.parse(one.snoozed_until) - Date.parse(other.snoozed_until))
}

/** Returns the issues whose snooze hasn't ended yet. */
export function useSnoozedInboxRows(ws: string, enabled = true): SnoozedInboxRows {
  const query = useQuery({ ...snoozedInboxOptions(ws), enabled: enabled && ws !== '' })
  const { data: entries = nothing, refetch } = query
  const rows = useMemo(() => stillAsleep(entries), [entries])
  return { rows, load: inboxListLoad(query), retry: () => void refetch(), isFetching: query.isFetching }
}
