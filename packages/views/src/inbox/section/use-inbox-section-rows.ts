import { filterInboxItems } from '@quorvel/core/inbox/filters/filter-inbox-items.ts'
import { EMPTY_INBOX_FILTERS } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'

export interface InboxSectionRows {
  items: InboxItem[]
  /** The row of the notification that the page shows. */
  openKey: string | null
}

const toRows = (items: InboxItem[]): InboxItem[] =>
  filterInboxItems(
    items.filter(({ archived }) => !archived),
    EMPTY_INBOX_FILTERS,
  )

// placeholder: the rows with their filters, kept and leaving rows, tabs and actions
export function useInboxSectionRows(wsId: string, openKey: string | null): InboxSectionRows {
  const { data: items = [] } = useQuery({ ...inboxListOptions(wsId), select: toRows })
  return { items, openKey }
}
