/*
 * Lays out the bar for a notification that is no longer in the inbox. With `onUndo`, the bar has
 * an undo button whose tooltip explains what happened; without it, a plain status takes that
 * place. The issue's actions come before this part, the button for the next notification and the
 * extra menu after it. The components hold no state: what undo and next do is up to the caller.
 */
import { getInboxDisplayTitle } from '@quorvel/core/inbox/display-title.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { Archive, ArrowDown, Undo2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { ActionShortcutKeycaps } from '../../layout/keycaps/action-shortcut-keycaps.tsx'
import { useInboxUndoShortcut } from '../actions/undo-offers.ts'
import { InboxBar, InboxBarKeycaps, InboxBarSeparator, InboxBarStatus } from './inbox-bar.tsx'

interface InboxKeptActionsProps {
  /**
   * If undo is offered, this text is visible only in the tooltip, and only without a `hint`.
   * Screen readers get both from a hidden element.
   */
  label: string
  hint?: string | undefined
  /**
   * Pass it whenever `onUndo` is set, because it is the button's text and its accessible name.
   */
  undoLabel?: string
  issueActions?: ReactNode
  onUndo?: () => void
  /**
   * The next button appears only if both `next` and `onNext` are given.
   */
  next?: InboxItem | null
  onNext?: () => void
  more?: ReactNode
}

/** The bar for a notification that has left the inbox while it was open. */
export function InboxKeptActions({
  label,
  hint,
  undoLabel,
  issueActions,
  onUndo,
  next,
  onNext,
  more,
}: InboxKeptActionsProps) {
  // Called even when there is nothing to undo, because hooks must run in the same order on each
  // render. `onUndo` is then undefined.
  useInboxUndoShortcut(onUndo)
  return (
    <InboxBar settled>
      {issueActions && (
        <>
          {issueActions}
          <InboxBarSeparator />
        </>
      )}
      {onUndo ? (
        <>
          <span className="sr-only">
            {label} {hint}
          </span>
          <TooltipHint
            side="top"
            label={
              <span className="flex flex-col">
                {undoLabel}
                <span className="opacity-75">{hint ?? label}</span>
              </span>
            }
            shortcut={<ActionShortcutKeycaps action="undoInboxAction" />}
          >
            <Button size="sm" variant="ghost" aria-label={undoLabel} className="min-w-0" onClick={onUndo}>
              <Undo2 />
              <span className="truncate @max-[32rem]/inbox-bar:sr-only">{undoLabel}</span>
              <InboxBarKeycaps action="undoInboxAction" />
            </Button>
          </TooltipHint>
        </>
      ) : (
        <InboxBarStatus icon={<Archive />} label={label} {...(hint && { hint })} />
      )}
      {next && onNext && <InboxNextButton next={next} onNext={onNext} />}
      {more}
    </InboxBar>
  )
}

/** Opens the next notification, like the archive shortcut. */
export function InboxNextButton({ next, onNext }: { next: InboxItem; onNext: () => void }) {
  const { t } = useT('inbox')
  // The keycaps are only a display. Pressing the shortcut calls `onNext` only if the caller
  // handles it.
  return (
    <TooltipHint
      side="top"
      label={t(($) => $.kept.next_tooltip, { title: getInboxDisplayTitle(next) })}
      shortcut={<ActionShortcutKeycaps action="archiveInboxItem" />}
    >
      <Button size="sm" onClick={onNext}>
        {t(($) => $.kept.next)}
        <ArrowDown />
        <InboxBarKeycaps action="archiveInboxItem" />
      </Button>
    </TooltipHint>
  )
}
