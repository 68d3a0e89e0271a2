import { chatActivity } from '@quorvel/core/chat/chat-sessions.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { History } from 'lucide-react'
import { useId, useMemo, useState } from 'react'
import { BOTTOM_BAR_ICON_ITEM_CLASS } from '../../layout/bottom-bar-item.ts'
import { AppLink } from '../../navigation/app-link.tsx'
import { useFormatTimeAgo } from './chat-times.ts'
import { groupChatHistory, type ChatHistoryGroup } from './select-chat-bar-sessions.ts'

interface ChatBarHistoryProps {
  sessions: readonly ChatSession[]
  runningSessionIds: ReadonlySet<string>
  onSelect: (session: ChatSession) => void
}

/** A button in the bottom bar that opens a list of recent chats. */
export function ChatBarHistory({ onSelect, ...shared }: ChatBarHistoryProps) {
  const { t } = useT('chat')
  const paths = useWorkspacePaths()
  const [isOpen, setOpen] = useState(false)
  const label = t(($) => $.bar.history)
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <TooltipHint label={label}>
        <PopoverTrigger aria-label={label} className={BOTTOM_BAR_ICON_ITEM_CLASS}>
          <History size={14} aria-hidden />
        </PopoverTrigger>
      </TooltipHint>
      <PopoverContent
        side="top"
        align="end"
        sideOffset={8}
        className="max-h-[min(28rem,var(--available-height))] w-80 gap-0 p-0"
      >
        <h2 className="flex-none px-3 pt-2.5 pb-1 text-label">{label}</h2>
        <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-1 pb-1">
          <HistoryGroups
            {...shared}
            onSelect={(session) => {
              onSelect(session)
              setOpen(false)
            }}
          />
        </div>
        <AppLink
          href={paths.chat()}
          className="flex h-9 flex-none items-center border-t border-border px-3 text-label text-muted-foreground focus-inset hover:text-foreground"
          onClick={() => setOpen(false)}
        >
          {t(($) => $.bar.all_chats)}
        </AppLink>
      </PopoverContent>
    </Popover>
  )
}

const groupsOfNow = (sessions: readonly ChatSession[]) => groupChatHistory(sessions, new Date())

/** A separate component that is only mounted while the list is open, because it computes the groups on each render. */
function HistoryGroups({ sessions, runningSessionIds, onSelect }: ChatBarHistoryProps) {
  const { t } = useT('chat')
  const headingId = useId()
  const formatTimeAgo = useFormatTimeAgo()
  const groups = useMemo(() => groupsOfNow(sessions), [sessions])
  const names: Record<ChatHistoryGroup, string> = {
    today: t(($) => $.bar.history_group.today),
    week: t(($) => $.bar.history_group.week),
    older: t(($) => $.bar.history_group.older),
  }
  if (groups.length === 0)
    return <p className="px-2 py-1.5 text-body text-muted-foreground">{t(($) => $.window.no_previous)}</p>
  return groups.map(({ group, sessions: members }) => (
    <section key={group} aria-labelledby={`${headingId}-${group}`}>
      <h3
        id={`${headingId}-${group}`}
        className="flex h-7 items-center px-2 text-caption font-medium text-muted-foreground"
      >
        {names[group]}
      </h3>
      {members.map((session) => {
        const isRunning = runningSessionIds.has(session.id)
        return (
          <button
            key={session.id}
            type="button"
            data-chat-anchor-trigger=""
            className="flex h-8 w-full items-center gap-2 rounded-menu-item px-2 text-left text-body focus-inset hover:bg-accent"
            onClick={() => onSelect(session)}
          >
            <span className="flex size-3.5 flex-none items-center justify-center">
              {isRunning && <Spinner label={t(($) => $.window.running)} className="size-3.5" />}
              {!isRunning && session.has_unread && (
                <span role="img" aria-label={t(($) => $.window.unread)} className="size-1.5 rounded-full bg-brand" />
              )}
            </span>
            <span className={cn('min-w-0 flex-1 truncate', session.has_unread && 'font-medium')}>
              {session.title || t(($) => $.window.untitled)}
            </span>
            <span className="flex-none text-caption text-faint-foreground tabular-nums">
              {formatTimeAgo(chatActivity(session))}
            </span>
          </button>
        )
      })}
    </section>
  ))
}
