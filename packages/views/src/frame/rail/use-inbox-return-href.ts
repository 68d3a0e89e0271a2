import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'

/**
 * Removes the notification from an inbox URL if it has been archived. Otherwise the inbox page would treat the URL as
 * an external link and redirect to the issue.
 */
export function inboxReturnHref(href: string, inboxPath: string, held: InboxItem[] | undefined): string {
  const [path, query] = href.split('?', 2)
  if (!held || query === undefined || path !== inboxPath) return href
  const search = new URLSearchParams(query)
  const key = search.get('issue')
  if (!key || search.has('view')) return href
  if (held.some((item) => !item.archived && inboxRowKey(item) === key)) return href
  search.delete('issue')
  return search.size > 0 ? `${path}?${search}` : path
}

export function useInboxReturnHref(href: string, workspaceId: string): string {
  const inboxPath = useWorkspacePaths().inbox()
  // Only reads the cache, because other components already load the inbox.
  const { data } = useQuery({ ...inboxListOptions(workspaceId), enabled: false })
  return inboxReturnHref(href, inboxPath, data)
}
