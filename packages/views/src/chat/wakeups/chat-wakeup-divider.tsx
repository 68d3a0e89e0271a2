import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatMessage, ChatWakeup } from '@quorvel/core/types/chat.ts'
import { AlarmClock } from 'lucide-react'

interface ChatWakeupDividerProps {
  message: ChatMessage
  /** The wakeup that started the run. Undefined if it isn't known. */
  wakeup?: ChatWakeup | undefined
}

/** A line between messages that tells why the agent has written without a new message from the user. */
export function ChatWakeupDivider({ message, wakeup }: ChatWakeupDividerProps) {
  const { t } = useT('chat')
  const hasExpired = wakeup?.status === 'expired' && message.task_id === wakeup.last_task_id
  const kind = wakeup ? (hasExpired ? 'expired' : wakeup.kind) : 'generic'
  const reason = t([($) => $.wakeup.divider[kind], ($) => $.wakeup.divider.generic])
  return (
    <div className="flex items-center gap-3 text-caption text-muted-foreground">
      <hr className="min-w-4 flex-1 border-border" />
      <AlarmClock size={14} aria-hidden className="-mr-1.5 flex-none text-brand" />
      <span className="min-w-0 truncate">{wakeup?.title ? `${reason} · ${wakeup.title}` : reason}</span>
      <hr className="min-w-4 flex-1 border-border" />
    </div>
  )
}
