/*
 * Connects the chat menu of the floating window to the data and actions behind its rows. The
 * running tasks, keyed by chat id, decide which rows show a spinner and can be stopped, and the
 * same map drives the trigger's spinner and the badge for other chats. Rename and stop
 * confirmation are held here and passed down to each row as flags, with callbacks that change
 * them. Selecting and archiving are left to the parent.
 */
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { Popover, PopoverContent, PopoverTrigger } from '@quorvel/ui/components/popover.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { TooltipHint } from '@quorvel/ui/components/tooltip-hint.tsx'
import { ChevronDown } from 'lucide-react'
import { useId, useMemo, useState } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { useChatTitle, useRenameChat } from './chat-title.ts'
import { SessionDropdownRow } from './session-dropdown-row.tsx'
import { SessionHistoryList } from './session-history-list.tsx'
import { useCompletedFlash } from './use-completed-flash.ts'
import { usePendingChats } from './use-pending-chats.ts'
import { useStopChatRun } from './use-stop-chat-run.ts'

interface SessionDropdownProps {
  /** All chats, including archived ones. */
  sessions: readonly ChatSession[]
  /**
   * Used to look up the avatar of each chat's agent. A chat whose agent isn't in this list is
   * still shown, without an avatar.
   */
  agents: readonly Agent[]
  activeSessionId: string | null
  onSelectSession: (session: ChatSession) => void
  onArchiveSession: (session: ChatSession) => void
}

/**
 * Must match the height class `h-11` of the row, which is 44 px at a root font size of 16 px. The
 * list positions rows by multiples of this number, so a different value would leave gaps or make
 * rows overlap.
 */
const ROW_HEIGHT = 44
/**
 * Shorter lists shrink to fit: 7 rows take 7 * 44 = 308 px, while 8 rows would need 352 px and
 * therefore scroll within 320 px.
 */
const MAX_LIST_HEIGHT = 320

/** Shows the title of the floating window's chat, with a menu to open another one. */
export function SessionDropdown(props: SessionDropdownProps) {
  const { sessions, agents, activeSessionId, onSelectSession, onArchiveSession } = props
  const { t } = useT('chat')
  const titleOf = useChatTitle()
  const headingId = useId()
  const pending = usePendingChats(useWorkspaceId())
  const agentsById = useMemo(() => new Map(agents.map((agent) => [agent.id, agent])), [agents])
  const rename = useRenameChat()
  const stopping = useStopChatRun('history row')
  // Needs both the chats and the running tasks. The ids it returns mark rows as completed, and
  // `ignoreNextEnd` is called before a stop.
  const { completedFlashIds, ignoreNextEnd } = useCompletedFlash(sessions, pending)
  const [isOpen, setOpen] = useState(false)
  // A single id, so at most one row is being renamed. It is kept here because the list only
  // renders the rows near the visible part, and a row's own state would be lost on scrolling away.
  const [renamingId, setRenamingId] = useState<string | null>(null)

  // Searches all chats, so the trigger can still show the title of an open chat that is archived
  // and no longer in the menu. If nothing is found, the default title is shown.
  const active = sessions.find(({ id }) => id === activeSessionId)
  const activeAgent = active && agentsById.get(active.agent_id)
  // Memoized so that opening the menu or starting a rename doesn't produce a new array for the
  // list.
  const historySessions = useMemo(() => sessions.filter(({ status }) => status !== 'archived'), [sessions])

  const renderRow = (session: ChatSession) => {
    const { id, agent_id } = session
    // Undefined if the chat isn't running. The stop flags below compare task ids and not chat ids,
    // so a confirmation opened for one run doesn't carry over to the next run of the same chat.
    const task = pending.get(id)
    return (
      <SessionDropdownRow
        session={session}
        agent={agentsById.get(agent_id)}
        isCurrent={id === activeSessionId}
        isInFlight={task !== undefined}
        isCompleted={completedFlashIds.has(id)}
        isRenaming={renamingId === id}
        isConfirmingStop={task !== undefined && stopping.confirmingTaskId === task.task_id}
        isStopping={task !== undefined && stopping.stoppingTaskId === task.task_id}
        onSelect={() => {
          onSelectSession(session)
          setOpen(false)
        }}
        onStartRename={() => setRenamingId(id)}
        onRename={(title) => {
          // Closes the input first, whatever comes of the save. An empty or unchanged title is
          // then ignored by `rename`, and a failed save is reported in a toast.
          setRenamingId(null)
          rename(session, title)
        }}
        onCancelRename={() => setRenamingId(null)}
        onArchive={() => onArchiveSession(session)}
        onAskStop={() => stopping.setConfirmingTaskId(task?.task_id ?? null)}
        onCancelStop={() => stopping.setConfirmingTaskId(null)}
        onStop={() => {
          // Without a running task there is no task id to stop.
          if (!task) return
          // Called before the stop request, so that it is already in place when the run ends
          // because of it.
          ignoreNextEnd(id)
          void stopping.stop(id, task.task_id)
        }}
      />
    )
  }
  return (
    <div className="flex min-w-0 items-center gap-1">
      <Popover open={isOpen} onOpenChange={setOpen}>
        <PopoverTrigger className="flex h-7 max-w-96 min-w-0 items-center gap-1.5 rounded-button-sm px-1.5 text-label hover:bg-accent data-popup-open:bg-accent">
          {activeAgent && (
            <ActorAvatar
              actorType="agent"
              actorId={activeAgent.id}
              size="md"
              enableHoverCard
              showStatusDot
              profileLink={false}
            />
          )}
          <span className="min-w-0 truncate">{titleOf(active)}</span>
          {active && pending.has(active.id) && (
            <Spinner label={t(($) => $.session_history.row_subtitle.working)} className="size-3.5" />
          )}
          <ChevronDown size={14} aria-hidden className="flex-none text-muted-foreground" />
        </PopoverTrigger>
        <PopoverContent
          align="start"
          className="max-h-96 w-max max-w-96 min-w-[max(16rem,var(--anchor-width))] gap-0 p-1"
          onClick={(event) => event.stopPropagation()}
        >
          {historySessions.length === 0 ? (
            <p className="px-2 py-1.5 text-body text-muted-foreground">{t(($) => $.window.no_previous)}</p>
          ) : (
            <section aria-labelledby={headingId} className="flex min-h-0 flex-col">
              <h2
                id={headingId}
                className="flex h-7 flex-none items-center px-2 text-caption font-medium text-muted-foreground"
              >
                {t(($) => $.window.history_group)}
              </h2>
              <SessionHistoryList
                sessions={historySessions}
                activeSessionId={activeSessionId}
                renderRow={renderRow}
                estimatedRowHeight={ROW_HEIGHT}
                maxHeight={MAX_LIST_HEIGHT}
                className="w-90 max-w-full"
              />
            </section>
          )}
        </PopoverContent>
      </Popover>
      <OthersBadge sessions={sessions} activeSessionId={activeSessionId} runningIds={pending} />
    </div>
  )
}

interface OthersBadgeProps extends Pick<SessionDropdownProps, 'sessions' | 'activeSessionId'> {
  /**
   * Only the keys are used, to test whether a chat is running, so the type of the values is left
   * open.
   */
  runningIds: ReadonlyMap<string, unknown>
}

/** Shows how many other chats have running agents. If there are none, shows how many have unread replies. */
function OthersBadge({ sessions, activeSessionId, runningIds }: OthersBadgeProps) {
  const { t } = useT('chat')
  const others = sessions.filter(({ id }) => id !== activeSessionId)
  const running = others.filter(({ id }) => runningIds.has(id)).length
  // A running count of 0 falls through to the unread count. With 2 running and 3 unread chats the
  // result is 2; with none running it is 3. A count of 1 is shown by the mark alone, without a
  // number.
  const count = running || others.filter(({ has_unread }) => has_unread).length
  if (count === 0) return null
  // Depends on `running` and not on `count`, because `count` may hold either number.
  const label = running > 0 ? t(($) => $.window.another_running) : t(($) => $.window.another_unread)
  return (
    <TooltipHint label={label}>
      <span
        role="img"
        aria-label={label}
        className="flex flex-none items-center gap-1 text-caption text-muted-foreground tabular-nums"
      >
        {running > 0 ? <Spinner className="size-3.5" /> : <span className="size-2 rounded-full bg-brand" />}
        {count > 1 && count}
      </span>
    </TooltipHint>
  )
}
