/*
 * Renders one wakeup as a list item with its title, details, last check note, failure text and the
 * buttons that fit its state. Active wakeups can be cancelled and, if the parent handles editing,
 * rescheduled in an editor below the row. Retry is offered only after a run that the wakeup
 * started has failed. The wording and the state of that run come from the shared text helpers,
 * while the parent owns the current time and decides which row is being edited.
 */
import { useCancelChatWakeup, useRetryChatWakeup } from '@quorvel/core/chat/chat-mutations.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { AlarmClock, Clock, RotateCcw, X } from 'lucide-react'
import { toast } from 'sonner'
import { isWakeupRunningOut, useWakeupText, wakeupReportState } from './wakeup-text.ts'
import { WakeupTimingEditor } from './wakeup-timing-editor.tsx'

interface WakeupProps {
  wakeup: ChatWakeup
  sessionId: string
}

/** A button that starts the agent again after the wakeup's run has failed. */
export function RetryButton({ wakeup, sessionId }: WakeupProps) {
  const { t } = useT('chat')
  // While the request is pending, the button ignores further clicks but stays focusable, so
  // keyboard users don't lose their place.
  const retry = useRetryChatWakeup()
  return (
    <Button
      variant="outline"
      size="xs"
      disabled={retry.isPending}
      focusableWhenDisabled
      onClick={() =>
        void retry
          .mutateAsync({ sessionId, wakeupId: wakeup.id })
          .catch(() => toast.error(t(($) => $.wakeup.retry_failed)))
      }
    >
      <RotateCcw size={14} />
      {t(($) => $.wakeup.retry)}
    </Button>
  )
}

export function CancelWakeupButton({ wakeup, sessionId }: WakeupProps) {
  const { t } = useT('chat')
  const { mutateAsync: cancelWakeup } = useCancelChatWakeup()
  // The button disappears at once, and callbacks passed to `mutate` aren't called after that.
  const cancel = async () => {
    // The promise has to be awaited inside the `try`. The click handler discards the result of
    // `cancel`, so a rejection that escaped from here would go unhandled.
    try {
      await cancelWakeup({ sessionId, wakeupId: wakeup.id })
    } catch {
      toast.error(t(($) => $.wakeup.cancel_failed))
    }
  }
  return (
    <IconButton size="icon-xs" label={t(($) => $.wakeup.cancel)} onClick={() => void cancel()}>
      <X size={14} />
    </IconButton>
  )
}

/** Returns the text colour of a wakeup: red if its run has failed, yellow if it will expire soon. */
export const wakeupTone = (wakeup: ChatWakeup, now: number): string | false =>
  wakeupReportState(wakeup) === 'failed' ? 'text-destructive' : isWakeupRunningOut(wakeup, now) && 'text-warning'

interface WakeupRowProps extends WakeupProps {
  now: number
  editing?: boolean
  /** Opens or closes the editor for the wakeup's times. Omit it if they can't be changed. */
  onEditingChange?: (open: boolean) => void
}

export function WakeupRow({ wakeup, sessionId, now, editing = false, onEditingChange }: WakeupRowProps) {
  const { t } = useT('chat')
  const text = useWakeupText()
  const isActive = wakeup.status === 'active'
  // A wakeup can end while its editor is open. Requiring it to be active closes the editor then,
  // even if the parent still has `editing` set.
  const isOpen = editing && isActive
  // Parts that don't apply are empty texts, and the filter drops them so that no stray separator
  // remains. A reminder, for example, has no next check and shows only its kind and its time.
  const details = isActive
    ? [text.kind(wakeup), text.timing(wakeup, now), text.nextCheck(wakeup, now)].filter(Boolean).join(' · ')
    : text.status(wakeup)
  // Filled only for the status 'failed', when the wakeup itself has failed. The retry button
  // depends on a failed run of a wakeup that is 'fired' or 'expired', so the two never appear
  // together.
  const failure = text.failure(wakeup)
  return (
    <li className={cn('rounded-menu-item px-2 py-1.5', isOpen && 'bg-accent')}>
      <div className="flex items-start gap-2">
        <AlarmClock
          size={16}
          aria-hidden
          className={cn('mt-0.5 flex-none', isActive ? 'text-brand' : 'text-faint-foreground')}
        />
        <div className="min-w-0 flex-1">
          <div className={cn('truncate text-label', !isActive && 'font-normal text-muted-foreground')}>
            {wakeup.title}
          </div>
          <div className={cn('text-caption text-muted-foreground', wakeupTone(wakeup, now))}>{details}</div>
          {isActive && wakeup.last_check_note && (
            <div className="truncate text-caption text-muted-foreground">
              {t(($) => $.wakeup.last_check, { note: wakeup.last_check_note })}
            </div>
          )}
          {failure && <div className="truncate text-caption text-destructive">{failure}</div>}
        </div>
        {wakeupReportState(wakeup) === 'failed' && <RetryButton wakeup={wakeup} sessionId={sessionId} />}
        {isActive && (
          <div className="flex flex-none">
            {onEditingChange && (
              <IconButton
                size="icon-xs"
                label={t(($) => $.wakeup.change_timing)}
                aria-pressed={isOpen}
                onClick={() => onEditingChange(!isOpen)}
                className={cn(isOpen && 'text-foreground')}
              >
                <Clock size={14} />
              </IconButton>
            )}
            <CancelWakeupButton wakeup={wakeup} sessionId={sessionId} />
          </div>
        )}
      </div>
      {isOpen && <WakeupTimingEditor wakeup={wakeup} sessionId={sessionId} onClose={() => onEditingChange?.(false)} />}
    </li>
  )
}
