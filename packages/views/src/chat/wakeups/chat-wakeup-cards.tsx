import { useNow } from '@quorvel/core/agents/use-now.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { AlarmClock } from 'lucide-react'
import { RetryButton, wakeupTone } from './wakeup-row.tsx'
import { useWakeupText, wakeupReportState } from './wakeup-text.ts'

/** Lists the wakeups that an agent has created in a reply. Shown below the reply. */
export function ChatWakeupCards({ wakeups }: { wakeups: readonly ChatWakeup[] }) {
  const { t } = useT('chat')
  const now = useNow()
  const text = useWakeupText()
  if (wakeups.length === 0) return null
  return (
    <div className="mt-3 flex flex-col gap-1.5">
      {wakeups.map((wakeup) => {
        const isActive = wakeup.status === 'active'
        return (
          <div
            key={wakeup.id}
            className="flex min-h-9 items-center gap-2 rounded-card border border-surface-border bg-surface px-3 py-1 text-label font-normal"
          >
            <AlarmClock
              size={14}
              aria-hidden
              className={cn('flex-none', isActive ? 'text-brand' : 'text-faint-foreground')}
            />
            <span className="min-w-0 flex-1 truncate">{t(($) => $.wakeup.card, { title: wakeup.title })}</span>
            <span className={cn('flex-none text-caption text-muted-foreground', wakeupTone(wakeup, now))}>
              {isActive ? text.timing(wakeup, now) : text.status(wakeup)}
            </span>
            {wakeupReportState(wakeup) === 'failed' && (
              <RetryButton wakeup={wakeup} sessionId={wakeup.chat_session_id} />
            )}
          </div>
        )
      })}
    </div>
  )
}
