/*
 * Snoozes inbox issues and ends snoozes, keeping the row's place in the list in step with the
 * request. `snooze` remembers the earlier end time, runs the request as a step under the row's key
 * and then offers an undo. The undo returns the row and lets `takeBack` choose between renewing
 * the earlier snooze and ending it. `unsnooze` returns the row first and confirms only if the
 * request succeeded.
 */
import { cachedInboxSnoozedUntil } from '@quorvel/core/inbox/cached-inbox-items.ts'
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { useSnoozeInbox } from '@quorvel/core/inbox/inbox-mutations.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQueryClient } from '@tanstack/react-query'
import { useCallback, useMemo } from 'react'
import { toast } from 'sonner'
import { useFailureToast } from '../../platform/use-failure-toast.ts'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useSnoozeTime } from '../rows/notification-texts.ts'
import { runInboxStep } from './running-steps.ts'
import { toastInboxUndo } from './undo-toast.ts'
import { useInboxReversals } from './use-inbox-reversals.ts'
import { useReturnInboxRow } from './use-leave-inbox-row.ts'

/**
 * Only the id is required. `issue_id` goes into the row key, and `read` is used when an undo ends
 * the snooze.
 */
type SnoozedItem = Pick<InboxItem, 'id'> & Partial<Pick<InboxItem, 'read' | 'issue_id'>>

/** Returns functions that snooze an issue and end its snooze. Both show a confirmation that can be undone. */
export function useInboxSnooze() {
  const { t } = useT('inbox')
  const snoozeTime = useSnoozeTime()
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const showFailure = useFailureToast()
  const returnRow = useReturnInboxRow()
  const report = useReportedChange()
  const { endSnooze } = useInboxReversals()
  const { mutateAsync: requestSnooze } = useSnoozeInbox()

  /** Restores an earlier snooze that hasn't ended yet, or ends the snooze. */
  const takeBack = useCallback(
    ({ id, read }: SnoozedItem, previous: string | null): Promise<boolean> => {
      const until = new Date(previous ?? '')
      // The negated comparison also catches an invalid date: its time is NaN, `NaN > now` is
      // false, and the snooze ends. At 10:00, an earlier end of 09:00 ends the snooze too, while
      // 11:00 is requested again. An unknown `read` is sent as false.
      if (!(until.getTime() > Date.now())) return endSnooze(id, read === true)
      return report(
        () => requestSnooze({ id, until }),
        t(($) => $.snooze.failed),
      )
    },
    [endSnooze, report, requestSnooze, t],
  )

  const snooze = useCallback(
    async (item: SnoozedItem, until: Date): Promise<void> => {
      // The null comes first, so that an `issue_id` in the item replaces it.
      const key = inboxRowKey({ issue_id: null, ...item })
      // Read the cache before sending the request, because the request updates it.
      const previous = cachedInboxSnoozedUntil(cache, ws, item.id)
      // Returns the row before the request, so that the list needn't wait for the answer.
      const undo = () => {
        returnRow(key)
        void takeBack(item, previous)
      }
      try {
        // The result is mapped to true, so a falsy answer can only come from `runInboxStep`
        // itself. No confirmation is shown then.
        const answer = await runInboxStep(
          key,
          requestSnooze({ id: item.id, until }).then(() => true),
          undo,
        )
        if (answer)
          toastInboxUndo(
            t(($) => $.snooze.toast_snoozed, { time: snoozeTime(until) }),
            { label: t(($) => $.snooze.undo), step: key, undo },
          )
      } catch (error) {
        // The caller may already have left the row, so it must be returned when the snooze fails.
        returnRow(key)
        showFailure(
          error,
          t(($) => $.snooze.failed),
        )
      }
    },
    [cache, ws, requestSnooze, takeBack, returnRow, t, snoozeTime, showFailure],
  )

  // Passes no `read`, so the request leaves that field out, unlike the undo of a snooze.
  const unsnooze = useCallback(
    async (itemId: string, key: string): Promise<void> => {
      returnRow(key)
      if (await endSnooze(itemId)) toast.success(t(($) => $.snooze.toast_unsnoozed))
    },
    [endSnooze, returnRow, t],
  )
  return useMemo(() => ({ snooze, unsnooze }), [snooze, unsnooze])
}
