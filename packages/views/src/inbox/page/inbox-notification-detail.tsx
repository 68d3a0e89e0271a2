/*
 * Shows a notification without an issue as a card, with a floating bar once its row has settled.
 * The page state says which row has settled and why; from this come the bar's texts, its undo and
 * its step to the next row. The card's main action depends on the same state, so a settled item
 * isn't archived again.
 */
import { inboxRowKey } from '@quorvel/core/inbox/filters/inbox-rows.ts'
import { nextInboxRow } from '@quorvel/core/inbox/open-row.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useRestoreInbox } from '../actions/use-archive-with-undo.ts'
import { InboxKeptActions } from '../bar/inbox-kept-actions.tsx'
import { useAutoArchiveCause } from '../bar/use-auto-archive-cause.ts'
import { useKeptInboxRowText } from '../bar/use-kept-row-text.ts'
import { NotificationCard } from './notification-card.tsx'
import type { InboxPageState } from './use-inbox-page.ts'

/**
 * The page of a notification that doesn't belong to an issue. If the notification has left the inbox while it was open, a bar at the bottom
 * tells that.
 */
export function InboxNotificationDetail({ page, item }: { page: InboxPageState; item: InboxItem }) {
  const { ws, tab, list, actions, archive, settledRow } = page
  const restore = useRestoreInbox()
  const texts = useKeptInboxRowText(ws)
  const { cause, reason } = useAutoArchiveCause(settledRow)
  const key = inboxRowKey(item)
  // The settled row may belong to another notification, so it counts only if its key matches this
  // item's.
  const settled = settledRow?.key === key ? settledRow : null
  const notice = settled && texts.status(settled, cause, reason === 'agent_triggered')
  const isArchived = tab === 'archived'
  // The order matters: an archived item is restored first of all, a settled one is left with its
  // recorded reason, and only an item still in the inbox is archived.
  const finish = () => {
    if (isArchived) archive.restoreArchivedItem(item)
    else if (settled) actions.leave(item, settled.reason)
    else actions.archive(item)
  }
  return (
    <div className="relative flex min-h-0 flex-1 flex-col">
      <div className="min-h-0 flex-1 overflow-y-auto">
        <NotificationCard
          key={item.id}
          item={item}
          isArchived={isArchived}
          isSettled={settled !== null}
          onToggleRead={() => actions.toggleRead(item)}
          onAction={finish}
        />
      </div>
      {settled && notice && (
        <div className="pointer-events-none absolute inset-x-0 bottom-6 @container/inbox-bar flex justify-center px-4 max-md:bottom-20 [&>*]:pointer-events-auto">
          <InboxKeptActions
            label={notice.label}
            hint={notice.hint}
            undoLabel={notice.undo}
            onUndo={() => void restore(item.id, { quiet: true })}
            next={nextInboxRow(list.rows, key)}
            onNext={() => actions.leave(item)}
          />
        </div>
      )}
    </div>
  )
}
