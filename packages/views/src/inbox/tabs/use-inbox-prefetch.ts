import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { snoozedInboxOptions } from '@quorvel/core/inbox/inbox-list.ts'
import type { InboxTab } from '@quorvel/core/inbox/inbox-selection-store.ts'
import { nextInboxRow } from '@quorvel/core/inbox/open-row.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { warmAtIdle } from '@quorvel/core/lib/warm-at-idle.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useIsGuest } from '@quorvel/core/workspace/members.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useMemo } from 'react'
import { prefetchIssuePage } from '../../issues/detail/prefetch-issue-page.ts'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import type { ArchivedInboxRows } from './use-archived-rows.ts'

/**
 * Loads the snoozed and archived notifications in advance when the page is idle. Returns a function that loads a single tab, for when it is
 * hovered.
 */
export function useInboxTabPrefetch(ws: string, archived: Pick<ArchivedInboxRows, 'prefetch'>) {
  const cache = useQueryClient()
  const { prefetch } = archived
  const prefetchTab = useCallback(
    async (tab: InboxTab): Promise<void> => {
      if (!ws) return
      if (tab === 'archived') await prefetch()
      else if (tab === 'snoozed') await cache.prefetchQuery(snoozedInboxOptions(ws))
    },
    [cache, ws, prefetch],
  )
  const latest = useLatest(prefetchTab)
  useEffect(
    () =>
      ws
        ? warmAtIdle(['snoozed', 'archived'] as const, (tab) => latest.current(tab), { timeout: 3000, delay: 1500 })
        : undefined,
    [ws, latest],
  )
  return useCallback((tab: InboxTab) => void prefetchTab(tab), [prefetchTab])
}

const UNREAD_AHEAD = 3

/** Returns the rows that are likely to be opened next: those after the open one, then the first unread ones. */
function inboxRowsAhead(rows: readonly InboxItem[], openKey: string | null): InboxItem[] {
  const ahead = new Map<string, InboxItem>()
  const add = (row: InboxItem) => row.issue_id && ahead.set(row.issue_id, row)
  const next = openKey ? nextInboxRow(rows, openKey) : null
  if (openKey && next) {
    add(next)
    const after = nextInboxRow(rows, inboxRowKey(next), (row) => inboxRowKey(row) === openKey)
    if (after) add(after)
  }
  const unread = rows.filter((row) => !row.read && inboxRowKey(row) !== openKey)
  for (const row of unread.slice(0, UNREAD_AHEAD)) add(row)
  return [...ahead.values()]
}

/** Loads the issues that are likely to be opened next. Returns a function that loads the issue of a single row, for when it is hovered. */
export function useInboxIssuePrefetch(
  ws: string,
  rows: readonly InboxItem[],
  hrefOf: (item: InboxItem) => string,
  openKey: string | null,
) {
  const cache = useQueryClient()
  const isGuest = useIsGuest(ws)
  const { prefetch } = useNavigationActions()
  const prefetchRow = useCallback(
    async ({ issue_id, issue_identifier }: InboxItem): Promise<void> => {
      if (!ws || !issue_id) return
      // Errors are ignored here, because the issue's page sends the request again and shows them.
      await prefetchIssuePage(cache, ws, issue_id, issue_identifier || undefined, { runs: !isGuest }).catch(() => {})
    },
    [cache, ws, isGuest],
  )
  const targets = useMemo(() => inboxRowsAhead(rows, openKey), [rows, openKey])
  const latest = useLatest({ targets, hrefOf })
  const targetIds = targets.map(({ issue_id }) => issue_id).join()
  const hasOpenRow = openKey !== null
  useEffect(() => {
    if (!targetIds) return undefined
    const warm = async (row: InboxItem) => {
      prefetch?.(latest.current.hrefOf(row))
      await prefetchRow(row)
    }
    const pace = hasOpenRow ? { timeout: 150, delay: 100 } : { timeout: 500, delay: 300 }
    return warmAtIdle(latest.current.targets, warm, pace)
  }, [targetIds, hasOpenRow, prefetch, prefetchRow, latest])
  return useCallback((item: InboxItem) => void prefetchRow(item), [prefetchRow])
}
