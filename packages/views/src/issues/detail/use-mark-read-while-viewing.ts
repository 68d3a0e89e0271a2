import { inboxListOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { useMarkInboxRead } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useInboxUnreadCount } from '@quorvel/core/inbox/use-inbox-unread-count.ts'
import { useMarkIssueRead } from '@quorvel/core/issues/mutations/issue-unread.ts'
import { issueUnreadOptions } from '@quorvel/core/issues/queries/issue-side-records.ts'
import type { InboxItem, IssueUnreadMark } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { useAppForeground } from '../../platform/use-app-foreground.ts'

const idOf = ({ outcome, created_at }: IssueUnreadMark) => `${outcome}|${created_at}`

/**
 * Clears the issue's unread mark when the page opens, and again when a run ends while it is open. Unread marks that the reader sets manually
 * are kept. Nothing is cleared while the application is in the background.
 */
export function useMarkIssueReadWhileViewing(ws: string, issueId: string): void {
  const isInForeground = useAppForeground()
  const { data: marks } = useQuery(issueUnreadOptions(issueId ? ws : ''))
  const mark = marks?.find(({ issue_id }) => issue_id === issueId)
  const isLoaded = marks !== undefined
  const { mutate: markRead } = useMarkIssueRead(ws)
  const viewing = useRef<{ issueId: string; cleared?: string }>(undefined)
  useEffect(() => {
    if (!issueId || !isLoaded || !isInForeground) return
    const isOpening = viewing.current?.issueId !== issueId
    if (isOpening) viewing.current = { issueId }
    if (!mark || (mark.outcome === 'manual' && !isOpening)) return
    // A failed request restores the mark in the cache. Clearing it again would loop.
    if (viewing.current?.cleared === idOf(mark)) return
    viewing.current = { issueId, cleared: idOf(mark) }
    markRead(issueId)
  }, [issueId, isLoaded, isInForeground, mark, markRead])
}

/**
 * Marks the notifications of an issue, or of a document's discussion, as read, each only once, so that the reader can mark
 * them as unread again.
 */
export function useReadNotificationsWhileViewing(ws: string, viewedId: string, isEnabled: boolean): void {
  const isInForeground = useAppForeground()
  const hasUnread = useInboxUnreadCount(ws) > 0
  const { data: items } = useQuery({ ...inboxListOptions(ws), enabled: isEnabled && hasUnread && ws !== '' })
  const { mutate: markRead } = useMarkInboxRead()
  const seen = useRef(new Set<string>())
  useEffect(() => {
    if (!isEnabled || !isInForeground || !items) return
    const isOfViewed = ({ issue_id, details }: InboxItem) => [issue_id, details?.['thread_id']].includes(viewedId)
    const news = items.filter((item) => isOfViewed(item) && !seen.current.has(item.id))
    for (const { id } of news) seen.current.add(id)
    for (const { id, issue_id } of news.filter(({ read }) => !read)) {
      markRead(id)
      // The server marks the issue's other notifications as well.
      if (issue_id) break
    }
  }, [isEnabled, isInForeground, items, viewedId, markRead])
}
