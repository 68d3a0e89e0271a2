import { snoozedInboxOptions } from '@quorvel/core/inbox/inbox-list.ts'
import { nextInboxRow } from '@quorvel/core/inbox/open-row.ts'
import { useFilteredInboxRows } from '@quorvel/core/inbox/use-filtered-inbox-rows.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { useQuery } from '@tanstack/react-query'
import { AlarmClock, Archive, ArchiveRestore } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useInboxShortcut } from '../actions/inbox-shortcuts.ts'
import { useRestoreInbox } from '../actions/use-archive-with-undo.ts'
import { useInboxActions } from '../actions/use-inbox-actions.ts'
import { useInboxSnooze } from '../actions/use-inbox-snooze.ts'
import { useSnoozeTime } from '../rows/notification-texts.ts'
import { InboxArchiveButton, InboxBar, InboxBarButton, InboxBarStatus, InboxOpenBar } from './inbox-bar.tsx'
import { InboxKeptActions, InboxNextButton } from './inbox-kept-actions.tsx'
import { InboxMoreMenu, InboxSettledMoreMenu } from './inbox-more-menu.tsx'
import { InboxSnoozeMenu } from './snooze/inbox-snooze-menu.tsx'
import { useAutoArchiveCause } from './use-auto-archive-cause.ts'
import { useKeptInboxRowText } from './use-kept-row-text.ts'

interface IssueInboxBarProps {
  issueId: string
  /** The buttons for the issue's fields. Undefined for guests. */
  issueActions?: ReactNode
  /** Whether the page is about to open another notification. */
  movingOn?: boolean
  isSnoozedView?: boolean
}

/**
 * The action bar for an issue's notification. Once the notification has left the inbox, the bar shows the reason, with buttons to restore
 * it or to open the next one.
 */
export function IssueInboxBar({ issueId, issueActions, movingOn = false, isSnoozedView = false }: IssueInboxBarProps) {
  const { t } = useT('inbox')
  const ws = useWorkspaceId()
  const { rows, kept } = useFilteredInboxRows(ws, issueId, !isSnoozedView)
  const row = isSnoozedView ? undefined : rows.find(({ issue_id }) => issue_id === issueId)
  // If only the filters hide the row, the notification is still in the inbox.
  const settled = kept && kept.reason !== 'filtered' ? kept : null
  const item = settled ? undefined : row
  const next = row ? nextInboxRow(rows, issueId) : null
  const { data: snoozed } = useQuery({ ...snoozedInboxOptions(ws), enabled: ws !== '' && !item })
  const asleep = item ? undefined : snoozed?.find(({ issue_id }) => issue_id === issueId)

  const actions = useInboxActions(rows, issueId)
  const { snooze, unsnooze } = useInboxSnooze()
  const restore = useRestoreInbox()
  const { cause, reason } = useAutoArchiveCause(settled)
  const texts = useKeptInboxRowText(ws)
  const [isSnoozeOpen, setSnoozeOpen] = useState(false)

  // Keeps the bar mounted while the next notification opens, so that it doesn't flicker.
  const isShown = item !== undefined || settled !== null
  const [barOf, setBarOf] = useState<string | null>(null)
  const nextBarOf = isShown ? issueId : movingOn ? barOf : null
  if (nextBarOf !== barOf) setBarOf(nextBarOf)

  const goOn = () => {
    if (settled) actions.leave(settled.item, settled.reason)
  }
  const bringBack = () => {
    if (asleep) void unsnooze(asleep.item_id, issueId)
  }
  useInboxShortcut('archiveInboxItem', item ? () => actions.archive(item) : settled ? goOn : null)
  useInboxShortcut('snoozeInboxItem', item ? () => setSnoozeOpen(true) : asleep ? bringBack : null)

  if (item)
    return (
      <InboxOpenBar issueActions={issueActions}>
        <InboxSnoozeMenu
          side="top"
          open={isSnoozeOpen}
          onOpenChange={setSnoozeOpen}
          onSnooze={(until) => actions.snooze(item, until)}
          trigger={
            <InboxBarButton icon={<AlarmClock />} label={t(($) => $.snooze.action)} shortcut="snoozeInboxItem" />
          }
        />
        <InboxArchiveButton onClick={() => actions.archive(item)} />
        <InboxMoreMenu
          issueId={issueId}
          userId={item.recipient_id ?? ''}
          read={item.read}
          onToggleRead={() => actions.toggleRead(item)}
          onUnsubscribe={(scope) => actions.unsubscribe(item, scope)}
        />
      </InboxOpenBar>
    )
  if (asleep)
    return (
      <SnoozedBar
        issueId={issueId}
        until={new Date(asleep.snoozed_until)}
        open={isSnoozeOpen}
        onOpenChange={setSnoozeOpen}
        onSnooze={(until) => void snooze({ id: asleep.item_id, issue_id: issueId }, until)}
        onUnsnooze={bringBack}
        next={settled ? next : null}
        onNext={goOn}
      />
    )
  if (settled) {
    const { label, hint, undo } = texts.status(settled, cause, reason === 'agent_triggered')
    return (
      <InboxKeptActions
        label={label}
        hint={hint}
        undoLabel={undo}
        issueActions={settled.reason === 'archived' && issueActions}
        onUndo={() => void restore(settled.item.id, { quiet: true })}
        next={next}
        onNext={goOn}
        more={<InboxSettledMoreMenu issueId={issueId} />}
      />
    )
  }
  if (!movingOn || barOf !== issueId) return null
  return (
    <InboxBar settled>
      <InboxBarStatus icon={<Archive />} label={t(($) => $.kept.archived)} />
    </InboxBar>
  )
}

interface SnoozedBarProps {
  issueId: string
  until: Date
  open: boolean
  onOpenChange: (open: boolean) => void
  onSnooze: (until: Date) => void
  onUnsnooze: () => void
  next: InboxItem | null
  onNext: () => void
}

/** The bar for a snoozed issue. Shows when the snooze ends, with a menu to change that. */
function SnoozedBar({ issueId, until, next, onNext, ...menu }: SnoozedBarProps) {
  const { t } = useT('inbox')
  const snoozeTime = useSnoozeTime()
  const time = snoozeTime(until)
  return (
    <InboxBar settled>
      <InboxSnoozeMenu
        {...menu}
        snoozed
        side="top"
        trigger={<InboxBarButton icon={<AlarmClock />} label={t(($) => $.snooze.back_at, { time })} />}
      />
      {next && <InboxNextButton next={next} onNext={onNext} />}
      <InboxSettledMoreMenu issueId={issueId} />
    </InboxBar>
  )
}

/** The bar for an archived notification. */
export function InboxArchivedBar({ onRestore, more }: { onRestore: () => void; more: ReactNode }) {
  const { t } = useT('inbox')
  return (
    <InboxBar settled>
      <span className="sr-only">{t(($) => $.kept.archived)}</span>
      <InboxBarButton
        icon={<ArchiveRestore />}
        label={t(($) => $.detail.restore)}
        shortcut="archiveInboxItem"
        variant="default"
        onClick={onRestore}
      />
      {more}
    </InboxBar>
  )
}
