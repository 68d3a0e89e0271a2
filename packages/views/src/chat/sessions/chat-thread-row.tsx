/*
 * Draws one chat as a focusable row of two lines: title and time above, agent, preview and unread
 * count below. It keeps no state of its own; the parent says whether the row is being renamed or
 * asks for a confirmation, and is told about clicks, keys and menu requests through callbacks.
 * Those two modes share the row with its normal behaviour, so the handlers check them first and
 * the action buttons disappear. The preview picks a single line from the state of the run and the
 * last message.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { toPlainLine } from '@quorvel/core/lib/plain-text.ts'
import { useLocale, useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { AlarmClock, Clock, Pin } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import type { MenuAction } from '../../context-menu/context-menu-scopes.ts'
import { RowActionsMenu } from '../../context-menu/row-actions-menu.tsx'
import { shouldOpenRowMenu } from '../../popups/point-menu.ts'
import { handleRowActivationKey } from '../../popups/row-activation-key.ts'
import { focusComposer } from '../window/write-in-composer.ts'
import { formatChatTime } from './chat-times.ts'
import { useChatTitle } from './chat-title.ts'
import { RowAction } from './row-actions.tsx'
import { SessionRenameInput } from './session-rename-input.tsx'

interface ChatThreadRowProps {
  session: ChatSession
  agent: Agent | undefined
  isCurrent: boolean
  isRunning: boolean
  isAgentOffline: boolean
  hasWakeup: boolean
  /**
   * The first group also appears as buttons at the right edge on devices that can hover; the row's
   * menu holds both groups.
   */
  actions: [own: MenuAction[], more: MenuAction[]]
  /** A confirmation that replaces the second line. */
  confirmation: ReactNode
  isRenaming: boolean
  onRename: (title: string) => void
  onCancelRename: () => void
  onClick: (event: MouseEvent) => void
  /**
   * When undefined, a middle click on the row has no effect of its own.
   */
  onMiddleClick: (() => void) | undefined
  onActivate: () => void
  onPrefetch: (() => void) | undefined
  onOpenMenu: (point: { x: number; y: number }) => void
}

/**
 * Counts up to 99 are shown as they are; 100 and more become "99+".
 */
const MAX_SHOWN_COUNT = 99

export function ChatThreadRow(props: ChatThreadRowProps) {
  const { session, agent, isCurrent, actions, confirmation, isRenaming, onPrefetch, onActivate, onMiddleClick } = props
  const { t } = useT('chat')
  const locale = useLocale()
  const title = useChatTitle()(session)
  // Compares with undefined only, so a null confirmation would also lock the row.
  const isConfirming = confirmation !== undefined
  const isBusy = isConfirming || isRenaming
  // The open chat counts as read whatever the session says, which removes the badge and the
  // emphasis of the preview.
  const unread = isCurrent ? 0 : (session.unread_count ?? 0)
  // Undefined without an agent and empty for a blank name; both drop the name together with the
  // dot after it.
  const agentName = agent?.name.trim()
  // Pointer and focus events load nothing in advance while a confirmation is shown, as the chat
  // may be about to go.
  const prefetch = isConfirming ? undefined : onPrefetch
  return (
    <div
      role="row"
      tabIndex={0}
      aria-label={title}
      aria-current={isCurrent || undefined}
      data-chat-thread-row={session.id}
      className={cn(
        'group/chat relative flex h-14 cursor-default items-center gap-3 rounded-nav-item pr-2.5 pl-3 focus-inset select-none',
        isCurrent
          ? 'bg-(--ground) [--ground:color-mix(in_oklab,var(--sidebar-accent)_68%,var(--sidebar))]'
          : '[--ground:var(--surface-hover)] hover:bg-(--ground)',
        isConfirming && 'bg-destructive-wash hover:bg-destructive-wash',
      )}
      onClick={(event) => {
        // The row receives clicks from everything inside it. A child that has dealt with a click
        // marks it with `preventDefault`, and a click in the rename input or on a confirmation
        // must not open the chat either.
        if (!isBusy && !event.defaultPrevented) props.onClick(event)
      }}
      onAuxClick={(event) => {
        // Button 1 is the middle one. Unlike a plain click, this still works during a rename, and
        // only a confirmation blocks it.
        if (event.button === 1 && !isConfirming && !event.defaultPrevented) onMiddleClick?.()
      }}
      onKeyDown={(event) => {
        // Keys typed in the rename input bubble up to here. Without this check, pressing Enter
        // there could also activate the row.
        if (!isBusy) handleRowActivationKey(event, onActivate)
      }}
      onContextMenu={(event) => {
        // Returning before `preventDefault` leaves the browser's own menu in place, which is
        // useful for pasting into the rename input.
        if (isBusy || !shouldOpenRowMenu(event)) return
        event.preventDefault()
        // These are viewport coordinates, so the menu opens at the pointer wherever the list is
        // scrolled to.
        props.onOpenMenu({ x: event.clientX, y: event.clientY })
      }}
      onPointerEnter={prefetch}
      onFocus={prefetch}
    >
      <div role="gridcell" className="contents">
        {agent ? (
          <ActorAvatar actorType="agent" actorId={agent.id} size="lg" enableHoverCard profileLink={false} />
        ) : (
          <span className="size-8 flex-none" />
        )}
        <div className="min-w-0 flex-1">
          <div className="flex h-5 items-center gap-1.5">
            {session.pinned && (
              <Pin
                size={12}
                role="img"
                className="flex-none text-faint-foreground"
                aria-label={t(($) => $.list.pinned)}
              />
            )}
            {props.hasWakeup && (
              <AlarmClock
                size={12}
                role="img"
                className="flex-none text-faint-foreground"
                aria-label={t(($) => $.list.wakeup_active)}
              />
            )}
            {isRenaming ? (
              <SessionRenameInput
                initialValue={session.title}
                onSubmit={props.onRename}
                onCancel={props.onCancelRename}
                onKey={focusComposer}
              />
            ) : (
              <>
                <span
                  className={cn(
                    'min-w-0 flex-1 truncate text-body',
                    isCurrent || unread > 0 ? 'font-medium text-foreground' : 'text-muted-foreground',
                  )}
                >
                  {title}
                </span>
                <span className="flex-none text-caption text-faint-foreground tabular-nums">
                  {formatChatTime(session.last_message?.created_at ?? session.updated_at ?? session.created_at, locale)}
                </span>
              </>
            )}
          </div>
          {confirmation ?? (
            <div className="mt-0.5 flex items-center gap-1.5 text-caption text-muted-foreground">
              {agentName && (
                <>
                  <span className="max-w-2/5 flex-none truncate">{agentName}</span>
                  <span aria-hidden>·</span>
                </>
              )}
              <Preview {...props} isUnread={unread > 0} />
              {unread > 0 && (
                <span
                  role="img"
                  aria-label={t(($) => $.session_history.row_subtitle.new_reply)}
                  className="h-4 min-w-4 flex-none rounded-full bg-brand px-1 text-center text-[10px] leading-4 font-medium text-brand-foreground tabular-nums"
                >
                  {unread > MAX_SHOWN_COUNT ? `${MAX_SHOWN_COUNT}+` : unread}
                </span>
              )}
            </div>
          )}
        </div>
        {!isBusy && (
          <>
            <div
              className={cn(
                'absolute inset-y-0 right-2 hidden items-center bg-(--ground) [@media(hover:hover)]:flex',
                'before:absolute before:inset-y-0 before:right-full before:w-6 before:bg-linear-to-r before:from-transparent before:to-(--ground)',
                'not-group-focus-within/chat:not-group-hover/chat:pointer-events-none not-group-focus-within/chat:not-group-hover/chat:opacity-0',
              )}
            >
              {actions[0].map(({ key, icon, label, danger, onSelect }) => (
                <RowAction key={key} icon={icon ?? Pin} label={label} danger={danger} onClick={onSelect} />
              ))}
            </div>
            <RowActionsMenu label={t(($) => $.list.row_actions_aria)} groups={actions} />
          </>
        )}
      </div>
    </div>
  )
}

interface PreviewProps extends Pick<ChatThreadRowProps, 'session' | 'isRunning' | 'isAgentOffline'> {
  /**
   * Comes from the adjusted count, so it is false for the open chat even if the session still
   * reports unread replies.
   */
  isUnread: boolean
}

/** Shows the chat's current state or its latest message. */
function Preview({ session: { last_message: last }, isRunning, isAgentOffline, isUnread }: PreviewProps) {
  const { t } = useT('chat')
  const lineClass = 'min-w-0 flex-1 truncate'
  // The order of the checks sets the priority: a pending run hides the last message, and an
  // offline agent turns "typing" into "waiting", since the run can't progress yet.
  if (isRunning && isAgentOffline)
    return (
      <span className={cn(lineClass, 'flex items-center gap-1')}>
        <Clock size={12} aria-hidden className="flex-none" />
        <span className="truncate">{t(($) => $.list.waiting)}</span>
      </span>
    )
  if (isRunning)
    return (
      <span className={cn(lineClass, 'flex items-center gap-1 text-success')}>
        <Spinner className="size-3 text-current" />
        <span className="truncate">{t(($) => $.list.typing)}</span>
      </span>
    )
  // Reached only without a run, so a new chat whose first run is pending shows that run and not
  // the note about missing messages.
  if (!last) return <span className={lineClass}>{t(($) => $.list.no_messages)}</span>
  // Must come before the checks of the kind: a wakeup message that failed would otherwise look
  // like an ordinary wakeup.
  if (last.failure_reason) return <span className={cn(lineClass, 'text-destructive')}>{t(($) => $.list.failed)}</span>
  if (last.message_kind === 'wakeup') return <em className={lineClass}>{t(($) => $.list.wakeup_preview)}</em>
  if (last.message_kind === 'no_response') return <em className={lineClass}>{t(($) => $.list.no_response_preview)}</em>
  // The content is reduced to one plain line, so "Read **this**" appears as "Read this". A message
  // by the user gets a prefix, as in "You: Hello", to tell it from a reply.
  return (
    <span className={cn(lineClass, isUnread && 'text-foreground')}>
      {last.role === 'user' && `${t(($) => $.list.you_prefix)} `}
      {toPlainLine(last.content)}
    </span>
  )
}
