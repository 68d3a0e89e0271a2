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
 * Handles a URL whose notification isn't in the inbox, for example because another user has sent the link or because it has been archived.
 * First reloads the list, which can be out of date. If the notification is still missing, redirects to the issue or, without an issue, to
 * the archive.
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
