import { archivedInboxLookupOptions } from '@quorvel/core/inbox/cache/archived-inbox.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { inboxTabHref } from '@quorvel/core/inbox/open-row.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'

/**
 * An address can name a row that the inbox doesn't have, as a link from somebody else does, or one that was archived since. It then leads to the
 * issue's own page, and for a notification without an issue to the archive. A notification can also be newer than the list, so that is read
 * again first.
 */
export function useMissingRow(ws: string, key: string | null, isMissing: boolean) {
  const cache = useQueryClient()
  const paths = useWorkspacePaths()
  const { replace } = useNavigationActions()
  const search = useQuery({
    queryKey: ['inbox-missing-row', ws, key],
    enabled: isMissing && key !== null && ws !== '',
    retry: false,
    gcTime: 0,
    async queryFn() {
      const isIt = (item: InboxItem) => inboxRowKey(item) === key
      const live = await cache.fetchQuery({ ...inboxListOptions(ws), staleTime: 0 })
      if (live.some(isIt)) return null
      const archived = await cache.fetchQuery({ ...archivedInboxLookupOptions(ws, key ?? ''), staleTime: 0 })
      const item = archived.items.find(isIt)
      return item && !item.issue_id ? inboxTabHref(paths, 'archived', key) : paths.issueDetail(key ?? '')
    },
  })
  const { data: href, refetch } = search
  useEffect(() => {
    if (isMissing && href) replace(href)
  }, [isMissing, href, replace])
  return {
    isLooking: isMissing && key !== null && !search.isError,
    hasFailed: isMissing && search.isError,
    isFetching: search.isFetching,
    retry: () => void refetch(),
  }
}
