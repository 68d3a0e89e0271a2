import { useNow } from '@quorvel/core/agents/use-now.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { Popover, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { AlarmClock } from 'lucide-react'
import { CHAT_COLUMN, CHAT_GUTTER } from '../messages/chat-column.ts'
import { WakeupPopover } from './wakeup-panel.tsx'
import { CancelWakeupButton } from './wakeup-row.tsx'
import { activeFirst, isWakeupRunningOut, useWakeupText } from './wakeup-text.ts'

interface ChatWakeupStripProps {
  sessionId: string | null | undefined
  wakeups: readonly ChatWakeup[]
}

/** Shows above the composer what the agent is waiting for. A click opens the list of all wakeups. */
export function ChatWakeupStrip({ sessionId, wakeups }: ChatWakeupStripProps) {
  const { t } = useT('chat')
  const now = useNow()
  const text = useWakeupText()
  const [head, ...others] = activeFirst(wakeups)
  if (!sessionId || !head) return null
  const isRunningOut = isWakeupRunningOut(head, now)
  return (
    <div className={cn('pb-1.5', CHAT_GUTTER)}>
      <div
        className={cn(
          CHAT_COLUMN,
          'flex items-center rounded-card pr-1 text-label font-normal inset-ring',
          isRunningOut
            ? 'bg-warning-wash text-warning inset-ring-warning/30'
            : 'bg-surface-sunken text-muted-foreground inset-ring-surface-border',
        )}
      >
        <Popover>
          <PopoverTrigger
            aria-label={t(($) => $.wakeup.panel_title)}
            className="flex h-8 min-w-0 flex-1 items-center gap-2 rounded-card pl-2.5 text-left"
          >
            <AlarmClock size={14} aria-hidden className={cn('flex-none', !isRunningOut && 'text-brand')} />
            <span className="min-w-0 truncate">{t(($) => $.wakeup.strip_waiting, { title: head.title })}</span>
            <span aria-hidden>·</span>
            <span className="flex-none text-caption">{text.timing(head, now)}</span>
            {others.length > 0 && (
              <span className="flex-none rounded-full bg-muted px-1.5 text-caption text-muted-foreground tabular-nums">
                +{others.length}
              </span>
            )}
          </PopoverTrigger>
          <WakeupPopover wakeups={wakeups} sessionId={sessionId} side="top" align="start" sideOffset={8} />
        </Popover>
        <CancelWakeupButton wakeup={head} sessionId={sessionId} />
      </div>
    </div>
  )
}
