import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useSyncExternalStore } from 'react'
import { createSharedReading, readingForEachWorkspace } from '../../cache/shared-reading.ts'
import type { IssueUnreadMark } from '../../types/inbox.ts'
import { issueUnreadOptions } from './issue-side-records.ts'

const marksReading = readingForEachWorkspace<ReadonlyMap<string, IssueUnreadMark>>((client, ws) => {
  const list = issueUnreadOptions(ws)
  let held: IssueUnreadMark[] | undefined
  return createSharedReading({
    client,
    lists: () => [list],
    derive(before) {
      const marks = client.getQueryData(list.queryKey)
      if (before && marks === held) return before
      held = marks
      return new Map(marks?.map((mark) => [mark.issue_id, mark]))
    },
  })
})

/** The user's unread mark of one issue. For rows: adds no query observer of its own. */
export function useIssueUnread(ws: string, issueId: string): IssueUnreadMark | undefined {
  const { subscribe, getSnapshot } = marksReading(useQueryClient(), ws)
  return useSyncExternalStore(
    subscribe,
    useCallback(() => getSnapshot().get(issueId), [getSnapshot, issueId]),
  )
}

const issueIdsOf = (marks: IssueUnreadMark[]) => marks.map(({ issue_id }) => issue_id)

/** The ids of the user's unread issues, fetched only while `needed` is true. */
export const useIssueUnreadIds = (ws: string, needed: boolean) =>
  useQuery({ ...issueUnreadOptions(needed ? ws : ''), select: issueIdsOf })

/** Adds the comment that the unread mark refers to, so that the issue opens at it. */
export const unreadIssueHref = (href: string, mark: IssueUnreadMark | undefined): string =>
  mark?.comment_id ? `${href}#comment-${mark.comment_id}` : href
