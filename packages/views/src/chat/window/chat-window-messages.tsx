/*
 * Loads the messages of a session page by page and decides between a skeleton, an error with a
 * retry button, the empty state passed as `children`, and the list. The pages are turned into one
 * array from old to new, without the messages that are still queued, and regrouped by task. The
 * index of the first row is calculated along with it, so that the list can place older messages
 * above the ones it has.
 */
import type { AgentAvailability } from '@quorvel/core/agents/presence.ts'
import { hideQueuedChatMessages } from '@quorvel/core/chat/cache/pending-task.ts'
import { useRegenerateChatQuickActions } from '@quorvel/core/chat/chat-mutations.ts'
import { chatMessagesPageOptions } from '@quorvel/core/chat/chat-messages.ts'
import { useChatWakeups } from '@quorvel/core/chat/chat-side-records.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatMessage, ChatQuickAction, PendingChatTask } from '@quorvel/core/types/chat.ts'
import { useInfiniteQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useMemo, type ReactNode } from 'react'
import { LoadFailed } from '../../layout/collection-list/collection-page-state.tsx'
import type { ChatAnnotations } from '../messages/chat-annotations.ts'
import type { ChatMessageListProps } from '../messages/chat-message-list-props.ts'
import { ChatMessageList } from '../messages/chat-message-list.tsx'
import { ChatMessageSkeleton } from '../messages/chat-message-skeleton.tsx'

/**
 * The index of the first row in the newest page. It is large, because older messages have lower indexes, which must not
 * become negative.
 */
const INITIAL_FIRST_ITEM_INDEX = 1_000_000

interface ChatWindowMessagesProps {
  sessionId: string | null
  pendingTask: PendingChatTask | undefined
  pendingTaskLoading: boolean
  availability: AgentAvailability | undefined
  /** False while the chat is being closed with an animation. */
  active?: boolean
  enterTransition?: ChatMessageListProps['enterTransition']
  onQuickAction: (action: ChatQuickAction) => unknown
  quickActionsDisabled: boolean
  quickActionsPendingMessageId: string | null
  /** Called once the content is rendered at its final position. */
  onReady?: (() => void) | undefined
  annotations: ChatAnnotations
  /** Shown if there are no messages. */
  children: ReactNode
}

/**
 * Messages of this kind are in the data but don't count as rows. They have to be left out when the
 * first index is calculated, or it would be too low.
 */
const hasRow = ({ message_kind }: ChatMessage) => message_kind !== 'onboarding_kickoff'

/** Puts each reply after its question. Sorted by time, queued questions can come between them. */
const groupByRun = (messages: readonly ChatMessage[]): ChatMessage[] =>
  [...Map.groupBy(messages, ({ id, task_id }) => task_id || id).values()].flat()

/** The messages of a chat, or its loading, error or empty state. */
export function ChatWindowMessages(props: ChatWindowMessagesProps) {
  const { sessionId, pendingTask, active = true, onReady, children } = props
  const { t } = useT('chat')
  const wakeups = useChatWakeups(sessionId)
  const { mutateAsync: regenerate } = useRegenerateChatQuickActions()
  const query = useInfiniteQuery(chatMessagesPageOptions(sessionId ?? ''))
  // Without a session the query result is ignored, whatever the query returns.
  const pages = sessionId === null ? undefined : query.data?.pages
  // The first page is the newest, so pages C, B, A become A, B, C. Older pages are filtered
  // separately because their number of rows is needed: with 50 older rows the first index is
  // 999,950, and with 100 it is 999,900. Thus the newest page still starts at 1,000,000 after more
  // history has loaded above it.
  const [messages, firstItemIndex] = useMemo(() => {
    const [newest, ...older] = pages ?? []
    const olderMessages = hideQueuedChatMessages(
      older.toReversed().flatMap((page) => page.messages),
      pendingTask,
    )
    const newestMessages = hideQueuedChatMessages(newest?.messages ?? [], pendingTask)
    const all = groupByRun([...olderMessages, ...newestMessages])
    return [all, all.length === 0 ? 0 : INITIAL_FIRST_ITEM_INDEX - olderMessages.filter(hasRow).length]
  }, [pages, pendingTask])

  // The pending task is awaited too, because it takes part in `hasList`. Otherwise a chat with a
  // task but no messages yet could briefly show the empty state.
  const isLoading = sessionId !== null && (query.isLoading || props.pendingTaskLoading)
  // An error counts just while there are no pages. If a later request fails, the messages already
  // loaded stay visible.
  const hasFailed = sessionId !== null && pages === undefined && query.isError
  // A pending task is enough to show the list, even before there is a message.
  const hasList = messages.length > 0 || pendingTask?.task_id !== undefined
  const isListShown = !isLoading && !hasFailed && hasList
  const ready = useEffectEvent(() => onReady?.())
  useEffect(() => {
    if (active && !isListShown) ready()
  }, [active, isListShown])

  if (isLoading) return <ChatMessageSkeleton />
  if (hasFailed)
    return (
      <LoadFailed
        className="min-h-0 flex-1"
        title={t(($) => $.page.load_failed)}
        retryLabel={t(($) => $.page.retry)}
        onRetry={() => void query.refetch()}
      />
    )
  // Comes after the loading and error checks, so that a chat isn't called empty before its
  // messages are known. It also narrows `sessionId` to a string for the code below.
  if (!hasList || sessionId === null) return children
  // The key gives each session its own list instance, so that no internal state is carried over
  // when the user switches chats.
  return (
    <ChatMessageList
      key={sessionId}
      messages={messages}
      pendingTask={pendingTask}
      availability={props.availability}
      active={active}
      revealKey={sessionId}
      enterTransition={props.enterTransition ?? null}
      onRevealed={onReady}
      firstItemIndex={firstItemIndex}
      hasOlderMessages={query.hasNextPage}
      isFetchingOlderMessages={query.isFetchingNextPage}
      onLoadOlderMessages={() => void query.fetchNextPage()}
      onQuickAction={props.onQuickAction}
      quickActionsDisabled={props.quickActionsDisabled}
      onRegenerateQuickActions={({ id }) => regenerate({ sessionId, messageId: id })}
      quickActionsPendingMessageId={props.quickActionsPendingMessageId}
      annotations={props.annotations}
      wakeups={wakeups}
    />
  )
}
