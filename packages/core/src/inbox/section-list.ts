import type { InboxItem } from '../types/inbox.ts'

/** A stable empty list, so that an empty inbox never causes a rerender. */
export const EMPTY_INBOX: readonly InboxItem[] = []

/** The `list` name shared by the work panel's section, the inbox page and the action bar over an issue. */
export const INBOX_SECTION_LIST = 'section'

export type InboxListLoad = 'loading' | 'loaded' | 'failed'

interface ListQuery {
  data: unknown
  isError: boolean
  isFetching: boolean
  errorUpdateCount: number
}

/** Loaded rows stay visible if a refetch fails. A failed list still counts as failed during a retry. */
export function inboxListLoad(query: ListQuery): InboxListLoad {
  if (query.data !== undefined) return 'loaded'
  return query.isError || (query.isFetching && query.errorUpdateCount > 0) ? 'failed' : 'loading'
}
