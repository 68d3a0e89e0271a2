import { archivedInboxPagesOptions } from '@quorvel/core/inbox/cache/archived-inbox.ts'
import { inboxIssueFieldsSupport } from '@quorvel/core/inbox/filters/filter-support.ts'
import { useInboxFilters } from '@quorvel/core/inbox/filters/inbox-filter-store.ts'
import { effectiveInboxFilters, type InboxFilterSupport } from '@quorvel/core/inbox/filters/inbox-filters.ts'
import { deduplicateArchivedInboxItems } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useInfiniteQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useMemo, useState } from 'react'

/** Returns the archived notifications that match the inbox's filters, loaded page by page. */
export function useArchivedInboxRows(ws: string, enabled = true) {
  const cache = useQueryClient()
  // Older servers ignore the filters for issue fields and return all rows. The first response shows whether the server supports them.
  const [issueFieldsSupport, setSupport] = useState<InboxFilterSupport>('supported')
  const filters = effectiveInboxFilters(useInboxFilters(ws), {
    priority: 'supported',
    issueFields: issueFieldsSupport,
    archived: true,
  })
  const options = archivedInboxPagesOptions(ws, filters)
  const query = useInfiniteQuery({ ...options, enabled: enabled && ws !== '' })
  const { data } = query
  const items = useMemo(() => deduplicateArchivedInboxItems(data?.pages.flatMap((page) => page.items) ?? []), [data])
  if (issueFieldsSupport !== 'unsupported' && inboxIssueFieldsSupport(items) === 'unsupported')
    setSupport('unsupported')
  const prefetch = useCallback(async () => {
    if (ws) await cache.prefetchInfiniteQuery(archivedInboxPagesOptions(ws, filters))
  }, [cache, ws, filters])
  return { query, items, filters, issueFieldsSupport, prefetch }
}

export type ArchivedInboxRows = ReturnType<typeof useArchivedInboxRows>
