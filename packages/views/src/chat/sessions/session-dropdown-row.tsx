/*
 * Renders one chat of the history menu as a grid row that is in one of three modes: normal,
 * renaming or confirming a stop. The row keeps no state of its own; its parent sets the mode
 * through props and changes it in the callbacks. In normal mode, the title is followed by a short
 * state text, which gives way to action buttons on hover or focus. In the other two modes, an
 * input or a confirmation takes that place, and the row can't be selected.
 */
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { DeferredTooltip } from '@quorvel/ui/components/deferred-tooltip.tsx'
import { Spinner } from '@quorvel/ui/components/spinner.tsx'
import { Archive, Check, CircleStop, Pencil, Square } from 'lucide-react'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import type { MenuAction } from '../../context-menu/context-menu-scopes.ts'
import { RowActionsMenu } from '../../context-menu/row-actions-menu.tsx'
import { handleRowActivationKey } from '../../popups/row-activation-key.ts'
import { useFormatTimeAgo } from './chat-times.ts'
import { useChatTitle } from './chat-title.ts'
import { ConfirmRow, RowAction, rowButtonProps } from './row-actions.tsx'
import { SessionRenameInput } from './session-rename-input.tsx'

interface SessionDropdownRowProps {
  session: ChatSession
  /**
   * If undefined, an empty box takes the place of the avatar, so that the title stays indented.
   */
  agent: Agent | undefined
  isCurrent: boolean
  isInFlight: boolean
  /**
   * Has no effect on the current chat, or while the chat is running, because the running state is
   * shown first.
   */
  isCompleted: boolean
  isRenaming: boolean
  isConfirmingStop: boolean
  /**
   * Only matters while `isConfirmingStop` is true: it disables the confirmation and changes the
   * text of its confirm button.
   */
  isStopping: boolean
  onSelect: () => void
  onStartRename: () => void
  onRename: (title: string) => void
  onCancelRename: () => void
  onArchive: () => void
  /**
   * Asks for the confirmation only. The stop itself goes through `onStop`, from the confirm
   * button.
   */
  onAskStop: () => void
  onCancelStop: () => void
  onStop: () => void
}

export function SessionDropdownRow(props: SessionDropdownRowProps) {
  const { session, agent, isCurrent, isInFlight, isRenaming, isConfirmingStop, isStopping, onSelect } = props
  const { t } = useT('chat')
  const title = useChatTitle()(session)
  // Both modes put their own controls in the row, so clicks and keys there must not select the
  // chat.
  const isBusy = isRenaming || isConfirmingStop
  // The current chat gets neither mark, since it is already the selected one.
  const showCompleted = !isCurrent && props.isCompleted
  const showUnread = !isCurrent && session.has_unread === true
  // The same list feeds the hover buttons and the row's menu, so both offer the same choices. A
  // running chat can only be stopped; rename and archive return when the run has ended. The hover
  // version of stop is drawn separately below, with a visible text.
  const actions: MenuAction[] = isInFlight
    ? [
        {
          key: 'stop',
          icon: CircleStop,
          label: t(($) => $.session_history.row_stop_aria),
          danger: true,
          onSelect: props.onAskStop,
        },
      ]
    : [
        {
          key: 'rename',
          icon: Pencil,
          label: t(($) => $.session_history.row_rename_aria),
          onSelect: props.onStartRename,
        },
        { key: 'archive', icon: Archive, label: t(($) => $.list.archive), onSelect: props.onArchive },
      ]
  return (
    <div
      role="row"
      tabIndex={0}
      aria-label={title}
      aria-current={isCurrent || undefined}
      className={cn(
        'group/chat relative flex h-11 cursor-default items-center gap-2 rounded-menu-item px-2 focus-inset select-none hover:bg-accent',
        isCurrent &&
          'bg-accent before:absolute before:inset-y-2 before:left-0 before:w-0.5 before:rounded-full before:bg-brand',
      )}
      onClick={(event) => {
        // A click that a child has already handled with `preventDefault` doesn't count as a
        // selection.
        if (!isBusy && !event.defaultPrevented) onSelect()
      }}
      onKeyDown={(event) => {
        // Keys typed in the rename input bubble up to the row. Without this check, one that
        // activates rows would open the chat in the middle of typing.
        if (!isBusy) handleRowActivationKey(event, onSelect)
      }}
    >
      <div role="gridcell" className="contents">
        {agent ? (
          <ActorAvatar
            actorType="agent"
            actorId={agent.id}
            size="md"
            enableHoverCard
            showStatusDot
            profileLink={false}
          />
        ) : (
          <span className="size-6 flex-none" />
        )}
        {isRenaming && (
          <SessionRenameInput initialValue={session.title} onSubmit={props.onRename} onCancel={props.onCancelRename} />
        )}
        {isConfirmingStop && (
          <div className="min-w-0 flex-1">
            <ConfirmRow
              label={t(($) => $.session_history.stop_dialog.title)}
              cancelText={t(($) => $.session_history.stop_dialog.cancel)}
              confirmText={t(($) => $.session_history.stop_dialog[isStopping ? 'confirming' : 'confirm'])}
              pending={isStopping}
              onCancel={props.onCancelStop}
              onConfirm={props.onStop}
            />
          </div>
        )}
        {!isBusy && (
          <>
            <span
              className={cn(
                'min-w-0 flex-1 overflow-hidden text-body whitespace-nowrap [mask-image:linear-gradient(to_left,transparent,black_18px)]',
                !isInFlight && (showUnread || showCompleted) && 'font-medium',
              )}
            >
              {title}
            </span>
            <RowState {...props} showUnread={showUnread} showCompleted={showCompleted} />
            <div className="hidden flex-none items-center [@media(hover:hover)]:group-focus-within/chat:flex [@media(hover:hover)]:group-hover/chat:flex">
              {isInFlight ? (
                <DeferredTooltip
                  content={t(($) => $.session_history.row_stop_aria)}
                  trigger={
                    <button
                      type="button"
                      aria-label={t(($) => $.session_history.row_stop_aria)}
                      className="flex h-7 items-center gap-1.5 rounded-button-sm px-2 text-label text-muted-foreground hover:text-destructive"
                      {...rowButtonProps(props.onAskStop)}
                    >
                      <Square size={10} fill="currentColor" aria-hidden />
                      {t(($) => $.session_history.stop_action)}
                    </button>
                  }
                />
              ) : (
                actions.map(({ key, icon, label, onSelect: act }) => (
                  <RowAction key={key} icon={icon ?? Pencil} label={label} onClick={act} />
                ))
              )}
            </div>
            <RowActionsMenu label={t(($) => $.session_history.row_actions_aria)} groups={[actions]} />
          </>
        )}
      </div>
    </div>
  )
}

interface RowStateProps extends Pick<SessionDropdownRowProps, 'session' | 'isInFlight'> {
  showUnread: boolean
  showCompleted: boolean
}

/**
 * Shows a mark and text for the most important state, or else the time of the last update. On
 * devices with hover, it is hidden while the row is hovered or has focus within, to make room for
 * the action buttons. On other devices it stays, and those buttons remain hidden.
 */
function RowState({ session, isInFlight, showUnread, showCompleted }: RowStateProps) {
  const { t } = useT('chat')
  const formatTimeAgo = useFormatTimeAgo()
  // The default is no mark and the relative time, based on the creation date if the chat was never
  // updated. The branches below replace both values together.
  let [mark, text] = [<></>, formatTimeAgo(session.updated_at ?? session.created_at)]
  // The order sets the priority. A chat that is running and also has an unread reply shows the
  // spinner and not the dot.
  if (isInFlight) {
    mark = <Spinner className="size-3.5" />
    text = t(($) => $.session_history.row_subtitle.working)
  } else if (showCompleted) {
    mark = <Check size={14} aria-hidden className="text-success" />
    text = t(($) => $.session_history.row_subtitle.completed)
  } else if (showUnread) {
    mark = <span role="img" aria-label={t(($) => $.window.unread)} className="size-2 rounded-full bg-brand" />
    text = t(($) => $.session_history.row_subtitle.new_reply)
  }
  // Emphasizes the text of the three states, while a plain time stays faint, with digits of equal
  // width.
  const isNews = isInFlight || showCompleted || showUnread
  return (
    <span
      className={cn(
        'flex flex-none items-center gap-1.5 text-caption [@media(hover:hover)]:group-focus-within/chat:hidden [@media(hover:hover)]:group-hover/chat:hidden',
        isNews ? 'font-medium text-foreground' : 'text-faint-foreground tabular-nums',
      )}
    >
      {mark}
      {text}
    </span>
  )
}
