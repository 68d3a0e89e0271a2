import type { InboxItem } from '../types/inbox.ts'

/** One shared list for everybody who has no notifications yet. */
export const EMPTY_INBOX: readonly InboxItem[] = []

/** The list under which the work panel's section, the page and the bar over an issue hold the open row. */
export const INBOX_SECTION_LIST = 'section'

export type InboxListLoad = 'loading' | 'loaded' | 'failed'

interface ListQuery {
  data: unknown
  isError: boolean
  isFetching: boolean
  errorUpdateCount: number
}

/** Rows that were loaded stay on screen when a refresh fails, and a failed list stays failed while it is tried again. */
export function inboxListLoad(query: ListQuery): InboxListLoad {
  if (query.data !== undefined) return 'loaded'
  return query.isError || (query.isFetching && query.errorUpdateCount > 0) ? 'failed' : 'loading'
}
