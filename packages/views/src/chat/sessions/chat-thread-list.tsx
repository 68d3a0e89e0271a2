/*
 * Shows the chats in one of two lists, the history or the archive, and decides for each row which
 * actions, confirmation or rename input it has. The chats come in as a prop, while runs, wakeups
 * and agent presence are read here and joined to them by id. Local state holds only ids: which
 * chat is being renamed, which one waits for a delete confirmation, and which one the menu was
 * opened on. An action either calls a mutation at once or sets such an id, and the next render
 * turns that id into the matching row state.
 */
import { useWorkspacePresenceMap } from '@quorvel/core/agents/use-agent-presence.ts'
import {
  useDeleteChatSession,
  useSetChatSessionArchived,
  useSetChatSessionPinned,
} from '@quorvel/core/chat/chat-mutations.ts'
import { chatSessionsOptions, sortChatSessions } from '@quorvel/core/chat/chat-sessions.ts'
import { myChatWakeupsOptions } from '@quorvel/core/chat/chat-side-records.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths, useWorkspaceSlug } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession, ChatWakeup } from '@quorvel/core/types/chat.ts'
import { copyText } from '@quorvel/ui/lib/clipboard.ts'
import { useQuery } from '@tanstack/react-query'
import {
  Archive,
  ArchiveRestore,
  ChevronLeft,
  ChevronRight,
  CircleStop,
  Link,
  Pencil,
  Pin,
  PinOff,
  Trash2,
} from 'lucide-react'
import { useMemo, useState, type MouseEvent } from 'react'
import type { MenuAction } from '../../context-menu/context-menu-scopes.ts'
import { RowActionsPointMenu } from '../../context-menu/row-actions-menu.tsx'
import { LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import { resolveClickIntent } from '../../navigation/click-intent.ts'
import { useOptionalNavigationActions } from '../../navigation/navigation-context.tsx'
import { toastCopied } from '../../platform/toast-copied.ts'
import { CLOSED_ROW_MENU, type RowMenuState } from '../../popups/point-menu.ts'
import { ChatThreadRow } from './chat-thread-row.tsx'
import { useRenameChat } from './chat-title.ts'
import { ConfirmRow } from './row-actions.tsx'
import { SessionHistoryList } from './session-history-list.tsx'
import { usePendingChats } from './use-pending-chats.ts'
import { useStopChatRun } from './use-stop-chat-run.ts'

interface ChatThreadListProps {
  /** All chats, including archived ones. */
  sessions: readonly ChatSession[]
  /**
   * Matched to chats by `agent_id`. A chat whose agent isn't in here still gets a row, with an
   * empty space for the avatar.
   */
  agents: readonly Agent[]
  activeSessionId: string | null
  onSelectSession: (session: ChatSession) => void
  /**
   * Archiving is left to the parent, while restoring from the archive is done by this component
   * itself.
   */
  onArchive: (session: ChatSession) => void
  /** Called when a row is hovered or focused, to load its messages in advance. */
  onPrefetchSession?: ((sessionId: string) => void) | undefined
}

/**
 * Keeps just the active wakeups and reduces them to chat ids: two active ones for chat 'a' and an
 * ended one for 'b' give a set with 'a' alone. It is defined outside the component so that its
 * identity stays the same and the query doesn't run the selection again at every render.
 */
const chatsWithWakeup = (wakeups: readonly ChatWakeup[]): ReadonlySet<string> =>
  new Set(wakeups.filter(({ status }) => status === 'active').map(({ chat_session_id }) => chat_session_id))

const edgeRowClass =
  'flex h-10 w-full items-center gap-2.5 rounded-nav-item px-3 text-body text-muted-foreground hover:bg-surface-hover hover:text-foreground focus-inset'

/** The list of chats, with a link to the archived ones. */
export function ChatThreadList(props: ChatThreadListProps) {
  const { sessions, agents, activeSessionId, onSelectSession, onArchive, onPrefetchSession } = props
  const { t } = useT('chat')
  const { t: layout } = useT('layout')
  const ws = useWorkspaceId()
  const slug = useWorkspaceSlug()
  const paths = useWorkspacePaths()
  const navigation = useOptionalNavigationActions()
  const pending = usePendingChats(ws)
  const { byAgent } = useWorkspacePresenceMap(ws)
  // Used for its loading and error state and to retry; the rows themselves come from `sessions`.
  const sessionList = useQuery(chatSessionsOptions(ws))
  const { data: withWakeup } = useQuery({ ...myChatWakeupsOptions(ws), select: chatsWithWakeup })
  const agentsById = useMemo(() => new Map(agents.map((agent) => [agent.id, agent])), [agents])

  const { mutate: setPinned } = useSetChatSessionPinned()
  const { mutate: setArchived } = useSetChatSessionArchived()
  // The promise form is needed because the confirmation stays open until the deletion has settled.
  const { mutateAsync: deleteSession, isPending: isDeleting } = useDeleteChatSession()
  const setActiveSession = useChatStore((state) => state.setActiveSession)
  const rename = useRenameChat()
  const stopping = useStopChatRun('list row')

  // This is what the user asked for. Whether the archive is really shown also depends on there
  // being archived chats, see `isArchive`.
  const [wantsArchived, setWantsArchived] = useState(false)
  const [renamingId, setRenamingId] = useState<string | null>(null)
  const [confirmingDeleteId, setConfirmingDeleteId] = useState<string | null>(null)
  // Keeps the id and not the chat, so an open menu takes its actions from the current data, for
  // example "unpin" once the chat has been pinned.
  const [menu, setMenu] = useState<RowMenuState & { sessionId?: string }>(CLOSED_ROW_MENU)

  // Sorting comes before the split, and filtering keeps the order, so both lists follow the same
  // sorting. Every chat lands in exactly one of them.
  const [historySessions, archivedSessions] = useMemo(() => {
    const sorted = sortChatSessions(sessions)
    const isArchived = ({ status }: ChatSession) => status === 'archived'
    return [sorted.filter((session) => !isArchived(session)), sorted.filter(isArchived)]
  }, [sessions])
  // Leave the archive when its last chat was restored or deleted.
  const isArchive = wantsArchived && archivedSessions.length > 0
  // Setting state during render makes React render again before it shows anything, and the
  // condition is false the second time, so this can't loop. Without the reset, the wish would
  // linger and the view would jump to the archive as soon as another chat was archived.
  if (wantsArchived && !isArchive) setWantsArchived(false)

  const shareableUrl = (session: ChatSession) => navigation?.getShareableUrl(paths.chatSession(session.id))
  const copyLink = async (session: ChatSession) => {
    const url = shareableUrl(session)
    // Without navigation there is no address, and then nothing is copied or announced.
    if (url)
      await toastCopied(
        copyText(url),
        layout(($) => $.rail.link_copied),
      )
  }
  /** Returns the actions that a row shows on hover, and those that are only in its menus. */
  const actionsOf = (session: ChatSession): [own: MenuAction[], more: MenuAction[]] => {
    const { id } = session
    if (session.status === 'archived')
      return [
        [
          {
            key: 'unarchive',
            icon: ArchiveRestore,
            label: t(($) => $.list.unarchive),
            onSelect: () => setArchived({ sessionId: id, archived: false }),
          },
          {
            key: 'delete',
            icon: Trash2,
            label: t(($) => $.session_history.row_delete_aria),
            danger: true,
            // Only opens the question in the row. The deletion itself starts in `confirmDelete`.
            onSelect: () => setConfirmingDeleteId(id),
          },
        ],
        [],
      ]
    const pin: MenuAction = {
      key: 'pin',
      icon: session.pinned ? PinOff : Pin,
      label: session.pinned ? t(($) => $.list.unpin) : t(($) => $.list.pin),
      onSelect: () => setPinned({ sessionId: id, pinned: !session.pinned }),
    }
    const task = pending.get(id)
    // Stop and archive share one place: a chat with a pending run offers stop, and archive comes
    // back when the run is over.
    const end: MenuAction = task
      ? {
          key: 'stop',
          icon: CircleStop,
          label: t(($) => $.session_history.row_stop_aria),
          danger: true,
          // Remembers the run and not the chat, so the question can't carry over to a later run of
          // the same chat.
          onSelect: () => stopping.setConfirmingTaskId(task.task_id),
        }
      : { key: 'archive', icon: Archive, label: t(($) => $.list.archive), onSelect: () => onArchive(session) }
    const more: MenuAction[] = [
      { key: 'rename', icon: Pencil, label: t(($) => $.header.rename), onSelect: () => setRenamingId(id) },
    ]
    if (slug && navigation)
      more.push({
        key: 'copy-link',
        icon: Link,
        label: layout(($) => $.rail.copy_link),
        onSelect: () => void copyLink(session),
      })
    // The first group doubles as the buttons shown on hover; the menus get both groups.
    return [[pin, end], more]
  }

  // Callers check `hasNoTabs` first, which guarantees that `navigation` isn't null. The new page
  // gets no reference back to this window.
  const openOutside = (session: ChatSession) => window.open(shareableUrl(session), '_blank', 'noopener,noreferrer')
  /**
   * True in a browser, where a modified click opens the chat in a new browser tab. The desktop application has its own
   * tabs, which always show the whole chat page.
   */
  const hasNoTabs = navigation !== null && navigation.openInNewTab === undefined
  const onClick = (session: ChatSession, event: MouseEvent) => {
    // With `hasNoTabs` false, a modified click selects the chat like a plain one.
    if (hasNoTabs && resolveClickIntent(event) !== 'push') openOutside(session)
    else onSelectSession(session)
  }

  // Gives the question that a row shows in place of its second line. It must return undefined, not
  // null, when there is none, because the row takes any other value as a confirmation and blocks
  // its normal actions. A question about a run comes before one about deletion.
  const confirmationOf = (session: ChatSession) => {
    const task = pending.get(session.id)
    // Both ids must match. If the user was asked about task 't-1' and the chat now runs 't-2', or
    // nothing, the question disappears by itself.
    if (task && stopping.confirmingTaskId === task.task_id) {
      const isStopping = stopping.stoppingTaskId === task.task_id
      return (
        <ConfirmRow
          label={t(($) => $.session_history.stop_dialog.title)}
          cancelText={t(($) => $.session_history.stop_dialog.cancel)}
          confirmText={
            isStopping
              ? t(($) => $.session_history.stop_dialog.confirming)
              : t(($) => $.session_history.stop_dialog.confirm)
          }
          pending={isStopping}
          onCancel={() => stopping.setConfirmingTaskId(null)}
          onConfirm={() => void stopping.stop(session.id, task.task_id)}
        />
      )
    }
    if (confirmingDeleteId !== session.id) return undefined
    const confirmDelete = async () => {
      // The chat is closed before the request starts, so the chat window doesn't keep showing one
      // that is being deleted.
      if (session.id === activeSessionId) setActiveSession(null)
      // The mutation itself brings the chat back if it fails.
      await deleteSession(session.id).catch(() => undefined)
      // Reached after a failure too, since the rejection was caught above; the row never stays
      // stuck in its question.
      setConfirmingDeleteId(null)
    }
    return (
      <ConfirmRow
        label={t(($) => $.session_history.delete_dialog.title)}
        cancelText={t(($) => $.session_history.delete_dialog.cancel)}
        confirmText={
          isDeleting
            ? t(($) => $.session_history.delete_dialog.confirming)
            : t(($) => $.session_history.delete_dialog.confirm)
        }
        pending={isDeleting}
        onCancel={() => setConfirmingDeleteId(null)}
        onConfirm={() => void confirmDelete()}
      />
    )
  }

  // Joins one chat with everything known about it by id. Both lists use it, so a row behaves the
  // same in the history and in the archive apart from its actions.
  const renderRow = (session: ChatSession) => {
    const { id, agent_id } = session
    return (
      <ChatThreadRow
        session={session}
        agent={agentsById.get(agent_id)}
        isCurrent={id === activeSessionId}
        isRunning={pending.has(id)}
        isAgentOffline={byAgent.get(agent_id)?.availability === 'offline'}
        hasWakeup={withWakeup?.has(id) ?? false}
        actions={actionsOf(session)}
        confirmation={confirmationOf(session)}
        isRenaming={renamingId === id}
        onRename={(title) => {
          // The input closes at once and doesn't wait for the result of the rename.
          setRenamingId(null)
          rename(session, title)
        }}
        onCancelRename={() => setRenamingId(null)}
        onClick={(event) => onClick(session, event)}
        onMiddleClick={hasNoTabs ? () => openOutside(session) : undefined}
        onActivate={() => onSelectSession(session)}
        onPrefetch={onPrefetchSession && (() => onPrefetchSession(id))}
        onOpenMenu={(point) => setMenu({ open: true, point, sessionId: id })}
      />
    )
  }

  // The error takes the place of the list only if the first load failed and there are no chats to
  // show. With chats at hand, a failed load leaves them visible.
  if (sessions.length === 0 && sessionList.isLoadingError)
    return (
      <LoadFailed
        size="compact"
        title={t(($) => $.list.load_failed)}
        retryLabel={t(($) => $.page.retry)}
        isRetrying={sessionList.isFetching}
        onRetry={() => void sessionList.refetch()}
      />
    )
  // Undefined before a menu was first opened, and again when its chat has left the list. The menu
  // is then given the closed state and no groups, so it can't act on a chat that is gone.
  const menuSession = sessions.find(({ id }) => id === menu.sessionId)
  const archiveEntry = archivedSessions.length > 0 && (
    <button type="button" className={edgeRowClass} onClick={() => setWantsArchived(true)}>
      <Archive size={16} aria-hidden className="flex-none" />
      <span className="min-w-0 flex-1 truncate text-left">{t(($) => $.list.archived_title)}</span>
      <span className="text-caption tabular-nums">{archivedSessions.length}</span>
      <ChevronRight size={14} aria-hidden className="flex-none" />
    </button>
  )
  // The two lists have different keys, so neither takes over the scroll position or leaving rows
  // of the other. If every chat is archived, the history shows both the note that there are no
  // chats and the entry to the archive; the note waits until loading is over. Closing the menu
  // changes only `open`, so its position and chat stay known while it closes.
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {isArchive ? (
        <>
          <div className="flex-none px-2 pb-1">
            <button type="button" className={edgeRowClass} onClick={() => setWantsArchived(false)}>
              <ChevronLeft size={16} aria-hidden className="flex-none" />
              <span className="min-w-0 flex-1 truncate text-left">{t(($) => $.list.archived_title)}</span>
              <span className="text-caption tabular-nums">{archivedSessions.length}</span>
            </button>
          </div>
          <SessionHistoryList
            key="archived"
            sessions={archivedSessions}
            activeSessionId={activeSessionId}
            renderRow={renderRow}
            animateExit
            className="px-2 pb-2"
          />
        </>
      ) : (
        <SessionHistoryList
          key="history"
          sessions={historySessions}
          activeSessionId={activeSessionId}
          renderRow={renderRow}
          animateExit
          className="px-2 pb-2"
          footer={
            <>
              {historySessions.length === 0 && !sessionList.isPending && (
                <p className="px-3 py-2 text-body text-muted-foreground">{t(($) => $.window.no_previous)}</p>
              )}
              {archiveEntry}
            </>
          }
        />
      )}
      <RowActionsPointMenu
        menu={menuSession ? menu : CLOSED_ROW_MENU}
        onOpenChange={(open) => setMenu((current) => ({ ...current, open }))}
        groups={menuSession ? actionsOf(menuSession) : []}
      />
    </div>
  )
}
