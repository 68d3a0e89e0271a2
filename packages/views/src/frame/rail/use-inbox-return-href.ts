import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'

/**
 * Without the notification that an address of the inbox names, once that is archived: the page would take it for a link from
 * outside and leave for the issue.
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
  // What other screens have loaded will do.
  const { data } = useQuery({ ...inboxListOptions(workspaceId), enabled: false })
  return inboxReturnHref(href, inboxPath, data)
}
