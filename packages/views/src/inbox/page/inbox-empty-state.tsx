/*
 * Decides what a wide inbox page shows while nothing is open: a prompt to select a row, a tab's
 * empty text, a card for rows hidden by filters, or the `InboxZero` card. The store's entry for
 * the last clearing drives the undo on the two cards. `useUndoCleared` turns it into one `run`
 * function, shared by the buttons and the keyboard shortcut. It waits for the clearing to end,
 * reverses it, reloads the list and, for a single item with a key, navigates back to it.
 */
import { refreshAndWait } from '@quorvel/core/cache/refresh-and-wait.ts'
import {
  type InboxClearedEntry,
  type InboxTab,
  useInboxSelectionStore,
} from '@quorvel/core/inbox/inbox-selection-store.ts'
import { inboxKeys } from '@quorvel/core/inbox/keys.ts'
import { inboxTabHref } from '@quorvel/core/inbox/open-row.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { Button } from '@quorvel/ui/components/button.tsx'
import { QuorvelBleedMark } from '@quorvel/ui/components/quorvel-stars.tsx'
import { useQueryClient } from '@tanstack/react-query'
import { AlarmClock, Check, ListFilter, Undo2 } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { AppLink } from '../../navigation/app-link.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { inboxStepEnd } from '../actions/running-steps.ts'
import { useInboxUndoShortcut } from '../actions/undo-offers.ts'
import { dismissInboxUndo } from '../actions/undo-toast.ts'
import { useRestoreInbox } from '../actions/use-archive-with-undo.ts'
import { useInboxReversals } from '../actions/use-inbox-reversals.ts'
import { useSnoozeTime } from '../rows/notification-texts.ts'
import { INBOX_TAB_ICONS } from '../tabs/inbox-tabs.tsx'
import { useSnoozedInboxRows } from '../tabs/use-snoozed-rows.ts'

interface InboxEmptyStateProps {
  wsId: string
  tab: InboxTab
  /** The number of rows in the current tab. */
  visibleCount: number
  /** The number of rows in the inbox without filters. */
  totalActiveCount: number
  hasActiveFilters: boolean
  /** Plays the whole entrance animation, even if nothing was cleared just now. */
  inboxZeroRises?: boolean
  /**
   * Leaves the shortcut's key hint off the undo buttons.
   */
  isCompact?: boolean
  onClearFiltersAndContinue: () => void
}

/** Fills a wide inbox page while no notification is open. Asks the user to select one, or says that the tab is empty. */
export function InboxEmptyState(props: InboxEmptyStateProps) {
  const { wsId, tab, visibleCount, totalActiveCount, hasActiveFilters, isCompact = false } = props
  const { t } = useT('inbox')
  const isLive = tab === 'inbox'
  // True only if filters hide everything. With 0 visible rows of 7 the user gets the filter card,
  // and with 0 of 0 the inbox is really empty, so `InboxZero` follows.
  const isEmptyByFilters = isLive && hasActiveFilters && visibleCount === 0 && totalActiveCount > 0
  const cleared = useInboxSelectionStore((state) => state.lastClearedByWorkspace[wsId])
  const undo = useUndoCleared(wsId, cleared)
  // Called above the early returns, because hooks must run in the same order on every render. The
  // shortcut gets null in other tabs and while rows are visible.
  useInboxUndoShortcut(isLive && visibleCount === 0 ? undo.run : null, cleared?.key ?? null)

  const TabIcon = INBOX_TAB_ICONS[tab]
  // Applies to all tabs, so the branches below can rely on the tab showing no rows.
  if (visibleCount > 0) return <Prompt icon={<TabIcon />}>{t(($) => $.detail.select_prompt)}</Prompt>
  if (tab === 'snoozed')
    return (
      <Prompt icon={<TabIcon />} description={t(($) => $.snooze.view_empty_description)}>
        {t(($) => $.snooze.view_empty)}
      </Prompt>
    )
  if (tab === 'archived') return <Prompt icon={<TabIcon />}>{t(($) => $.list.archived_empty)}</Prompt>
  if (!isEmptyByFilters)
    return (
      <InboxZero
        wsId={wsId}
        cleared={cleared}
        undo={undo}
        isCompact={isCompact}
        rises={props.inboxZeroRises ?? false}
      />
    )
  // A batch has no single label to name, so its button just says undo. Without an entry the label
  // is undefined, but `undo.run` is then null and the button isn't rendered.
  const undoLabel =
    cleared &&
    (cleared.kind === 'batch_archived' ? t(($) => $.toasts.undo) : t(($) => $.zero.undo_item, { label: cleared.label }))
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-3 p-6 text-center">
      <Tile>
        <ListFilter />
      </Tile>
      <h2 className="text-title">{t(($) => $.zero.filtered_title)}</h2>
      <p className="text-body text-muted-foreground">
        {t(($) => $.zero.filtered_remaining, { count: totalActiveCount })}
      </p>
      <div className="flex flex-wrap justify-center gap-2">
        <Button size="sm" onClick={props.onClearFiltersAndContinue}>
          {t(($) => $.zero.clear_and_continue)}
          <span className="tabular-nums opacity-75">{totalActiveCount}</span>
        </Button>
        {undo.run && (
          <Button size="sm" variant="outline" disabled={undo.isRunning} onClick={undo.run}>
            <Undo2 />
            {undoLabel}
            {!isCompact && <ActionShortcutKeycaps action="undoInboxAction" />}
          </Button>
        )}
      </div>
    </div>
  )
}

/**
 * The icon must be a direct child, because `[&>svg]` sizes only svg elements one level down. The
 * same holds for `Prompt`.
 */
const Tile = ({ children }: { children: ReactNode }) => (
  <span className="grid size-12 place-items-center rounded-xl border border-surface-border bg-surface shadow-surface [&>svg]:size-6">
    {children}
  </span>
)

const Prompt = ({ icon, description, children }: { icon: ReactNode; description?: string; children: ReactNode }) => (
  <div className="flex flex-1 flex-col items-center justify-center gap-2 p-6 text-center text-body text-muted-foreground [&>svg]:size-6">
    {icon}
    <p>{children}</p>
    {description && <p className="text-caption">{description}</p>}
  </div>
)

interface Undo {
  /** Undoes the last action. Null if it can't be undone. */
  run: (() => void) | null
  /**
   * True while an undo is under way. It disables the buttons, and `run` checks it too, because the
   * shortcut doesn't go through a button.
   */
  isRunning: boolean
}

interface InboxZeroProps {
  wsId: string
  cleared: InboxClearedEntry | undefined
  undo: Undo
  isCompact: boolean
  /**
   * Asks for the rising entrance even without a `cleared` entry, which would otherwise get the
   * plain fade.
   */
  rises: boolean
}

/** Shown if the inbox is empty. Names what was cleared last, with a button to undo it. */
function InboxZero({ wsId, cleared, undo, isCompact, rises: risesAnyway }: InboxZeroProps) {
  const { t } = useT('inbox')
  const snoozeTime = useSnoozeTime()
  const paths = useWorkspacePaths()
  const summary = useClearedSummary()
  // The first row supplies the time in the link below, so that text depends on the order of these
  // rows. Without rows there is no link.
  const { rows: snoozed } = useSnoozedInboxRows(wsId)
  const rises = risesAnyway || cleared !== undefined
  // A changed key remounts the mark and the card, which replays their entrance. If `clearedAt` is
  // 1700 the key is `rise-1700`, and a clearing at 1800 starts the animation again. Without an
  // entry the key stays `rise` or `rest`, so ordinary re-renders don't replay anything.
  const key = cleared ? `rise-${cleared.clearedAt}` : rises ? 'rise' : 'rest'
  return (
    <div className="relative flex min-h-0 flex-1 flex-col items-center justify-center overflow-clip p-6 text-center">
      <QuorvelBleedMark
        key={key}
        {...(rises && { enterDelay: 0.2 })}
        className="pointer-events-none absolute -right-[14%] -bottom-[26%] w-[min(560px,58%)] text-muted"
      />
      <div
        key={`card-${key}`}
        className={cn(
          'relative flex flex-col items-center gap-3 motion-reduce:animate-none',
          rises ? 'animate-inbox-enter-next' : 'animate-inbox-enter-fade',
        )}
      >
        <Tile>
          <Check className="text-success" />
        </Tile>
        <h2 className="text-title">{t(($) => $.zero.cleared_title)}</h2>
        {cleared && (
          <p className="flex flex-wrap items-center justify-center gap-x-1.5 text-body text-muted-foreground">
            {summary(cleared)}
            {undo.run && (
              <>
                <span aria-hidden>·</span>
                <Button size="xs" variant="ghost" disabled={undo.isRunning} onClick={undo.run}>
                  <Undo2 />
                  {t(($) => $.toasts.undo)}
                  {!isCompact && <ActionShortcutKeycaps action="undoInboxAction" />}
                </Button>
              </>
            )}
          </p>
        )}
        {snoozed[0] && (
          <Button size="sm" variant="ghost" render={<AppLink href={inboxTabHref(paths, 'snoozed')} />}>
            <AlarmClock />
            {t(($) => $.zero.snoozed_summary, {
              count: snoozed.length,
              time: snoozeTime(snoozed[0].snoozed_until),
            })}
          </Button>
        )}
      </div>
    </div>
  )
}

function useClearedSummary(): (entry: InboxClearedEntry) => string {
  const { t } = useT('inbox')
  const snoozeTime = useSnoozeTime()
  return (entry) => {
    // There is no default case, so under strict null checks a new kind without a text here is a
    // type error.
    switch (entry.kind) {
      case 'archived':
        return t(($) => $.zero.just_archived, { label: entry.label })
      case 'unsubscribed':
        return t(($) => $.zero.just_unsubscribed, { label: entry.label })
      case 'batch_archived':
        return t(($) => $.zero.just_archived_many, { count: entry.count })
      case 'snoozed':
        return t(($) => $.zero.just_snoozed, {
          label: entry.label,
          time: snoozeTime(entry.until),
        })
    }
  }
}

/** Returns how to undo the last action that cleared notifications. If it was a single one, undoing also opens it again. */
function useUndoCleared(wsId: string, entry: InboxClearedEntry | undefined): Undo {
  const cache = useQueryClient()
  const { push } = useNavigationActions()
  const restore = useRestoreInbox()
  const { restoreBatch, restoreUnsubscribed, endSnooze } = useInboxReversals()
  const [isRunning, setRunning] = useState(false)

  // Picks the reversal that matches how the notifications were cleared. `undo` reads the resolved
  // value as whether they are back, and goes on to change the selection store only if it is true.
  const reverse = (cleared: InboxClearedEntry): Promise<boolean> => {
    switch (cleared.kind) {
      case 'archived':
        return restore(cleared.itemId, { quiet: true })
      case 'snoozed':
        return endSnooze(cleared.itemId, cleared.wasRead)
      case 'unsubscribed':
        return restoreUnsubscribed({ id: cleared.itemId, issueId: cleared.issueId })
      case 'batch_archived':
        return restoreBatch(cleared.itemIds)
    }
  }

  const undo = async (cleared: InboxClearedEntry) => {
    setRunning(true)
    // The clearing may still be in progress. Its outcome decides whether there is anything to
    // undo, so the entry is checked only after this wait.
    await inboxStepEnd(cleared.key)
    // Read after the wait, because a state object taken earlier would still hold the old entry.
    // The comparison below is by identity, so a newer clearing in the same workspace also stops
    // this undo.
    const selection = useInboxSelectionStore.getState()
    // The request that emptied the inbox may have failed in the meantime, which has brought the row back already.
    if (selection.lastClearedByWorkspace[wsId] !== cleared) {
      setRunning(false)
      return
    }
    // Withdraws the toast for the same step before the reversal starts, so that the step isn't
    // undone a second time from there.
    dismissInboxUndo(cleared.key)
    const isBack = await reverse(cleared)
    if (isBack) {
      // Reload the list first, because it must contain the notification before that can be opened.
      await refreshAndWait(cache, [inboxKeys.list(wsId)])
    }
    // Reset before the result is checked, so that the button works again after a failed undo. The
    // entry is then still in the store and can be retried.
    setRunning(false)
    if (!isBack) return
    // Only a successful undo gets here. Removing the entry takes the summary and its undo button
    // off the empty inbox.
    selection.clearLastCleared(wsId, cleared.key ?? undefined)
    if (cleared.key !== null) selection.returnRow(wsId, cleared.key)
    // A batch has no single row to open, and an entry without a key has nothing to record a
    // transition for. For these the undo ends with the reloaded list.
    if (cleared.kind === 'batch_archived' || cleared.key === null) return
    // Recorded before navigating, so that the transition is already in the store when the
    // notification opens.
    selection.recordTransition(wsId, cleared.key, 'prev')
    push(cleared.href)
  }
  // An unsubscribed entry carries its own `undoable` flag, while the other kinds can always be
  // undone. Without an entry `run` is null, which hides the buttons and leaves the shortcut
  // without a handler.
  const canUndo = entry !== undefined && (entry.kind !== 'unsubscribed' || entry.undoable)
  return {
    isRunning,
    run: canUndo
      ? () => {
          if (!isRunning) void undo(entry)
        }
      : null,
  }
}
