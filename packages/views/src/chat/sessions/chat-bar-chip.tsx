import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { X } from 'lucide-react'
import { BOTTOM_BAR_ITEM_CLASS } from '../../layout/bottom-bar-item.ts'
import type { ChatBarItem } from './select-chat-bar-sessions.ts'

/**
 * Shows whether a chat is running or unread. The icon has the same size in all states, so that nothing moves when the
 * state changes.
 */
export const SessionMark = ({ item: { running, unread } }: { item: Pick<ChatBarItem, 'running' | 'unread'> }) => (
  <span aria-hidden className="flex size-3.5 flex-none items-center justify-center">
    {running ? (
      <Spinner className="size-3.5" />
    ) : (
      <span className={cn('size-1.5 rounded-full', unread ? 'bg-brand' : 'bg-input')} />
    )}
  </span>
)

interface ChatBarChipProps {
  item: ChatBarItem
  onToggle: () => void
  onClose: () => void
}

/** A button for a chat in the bottom bar. */
export function ChatBarChip({ item, onToggle, onClose }: ChatBarChipProps) {
  const { t } = useT('chat')
  const { session, running, unread, open } = item
  const title = session.title || t(($) => $.window.untitled)
  let state: string | undefined
  if (running) state = t(($) => $.window.running)
  else if (unread) state = t(($) => $.window.unread)
  return (
    <div className="group/chip relative flex-none">
      <DeferredTooltip
        openOnFocus
        content={state ? `${title} · ${state}` : title}
        trigger={
          <button
            type="button"
            data-chat-anchor={session.id}
            aria-pressed={open}
            aria-label={state ? `${title}, ${state}` : title}
            className={cn(BOTTOM_BAR_ITEM_CLASS, 'max-w-full')}
            onClick={onToggle}
          >
            <SessionMark item={item} />
            <span className="max-w-32 truncate group-focus-within/chip:[mask-image:linear-gradient(to_left,transparent_0.75rem,black_2rem)] group-hover/chip:[mask-image:linear-gradient(to_left,transparent_0.75rem,black_2rem)]">
              {title}
            </span>
          </button>
        }
      />
      <button
        type="button"
        aria-label={t(($) => $.bar.close_chip, { title })}
        className="absolute top-[3px] right-[3px] flex size-4 items-center justify-center rounded-xs text-muted-foreground not-focus-visible:not-group-hover/chip:opacity-0 hover:bg-accent hover:text-foreground"
        onClick={onClose}
      >
        <X size={12} aria-hidden />
      </button>
    </div>
  )
}
