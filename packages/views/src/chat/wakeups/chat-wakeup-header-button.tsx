import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatWakeup } from '@quorvel/core/types/chat.ts'
import { Button } from '@quorvel/ui/components/button.tsx'
import { Popover, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { AlarmClock } from 'lucide-react'
import { WakeupPopover } from './wakeup-panel.tsx'

interface ChatWakeupHeaderButtonProps {
  sessionId: string
  wakeups: readonly ChatWakeup[]
}

/** A button that opens the list of a chat's wakeups. It is also visible if none of them is active any more. */
export function ChatWakeupHeaderButton({ sessionId, wakeups }: ChatWakeupHeaderButtonProps) {
  const { t } = useT('chat')
  const activeCount = wakeups.filter(({ status }) => status === 'active').length
  if (wakeups.length === 0) return null
  return (
    <Popover>
      <PopoverTrigger
        render={
          <Button
            variant="ghost"
            size={activeCount > 0 ? 'sm' : 'icon-sm'}
            aria-label={t(($) => $.wakeup.panel_title)}
            className={cn(activeCount > 0 && 'px-1.5 tabular-nums')}
          />
        }
      >
        <AlarmClock size={16} className={cn(activeCount > 0 && 'text-brand')} />
        {activeCount > 0 && activeCount}
      </PopoverTrigger>
      <WakeupPopover wakeups={wakeups} sessionId={sessionId} side="bottom" align="end" sideOffset={6} />
    </Popover>
  )
}
