/*
 * Turns the stored messages and the running turn of a chat into rows and renders them in a
 * virtualized list inside a scroll element that it owns. The first render has no scroll element
 * yet, so a skeleton is shown, and the list mounts once the element is in the state. The list then
 * stays invisible until the hook that follows the end reports that the end is reached. That same
 * flag starts the entrance animation, notifies the host and enables the jump button. Annotations
 * scroll to a message through a function that the list puts into their ref.
 */
import { taskMessagesOptions } from '@quorvel/core/chat/task-transcript.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import type { ChatMessage, ChatQuickAction, ChatWakeup } from '@quorvel/core/types/chat.ts'
import { useScrollFade } from '@quorvel/ui/hooks/use-scroll-fade.ts'
import { prefersReducedMotion, UI_EASE_OUT_CSS } from '@quorvel/ui/lib/motion.ts'
import { useQuery } from '@tanstack/react-query'
import { memo, useCallback, useEffect, useEffectEvent, useImperativeHandle, useMemo, useRef, useState } from 'react'
import { Virtuoso, type Components, type VirtuosoHandle } from 'react-virtuoso'
import { collectPreviewSequence, PreviewSequenceProvider } from '../../attachments/viewer/preview-sequence-provider.tsx'
import { usePresence } from '../../popups/use-presence.ts'
import { RichContentScrollRootProvider } from '../../rich-content/code/lazy-rich-block.tsx'
import type { ChatAnnotations } from './chat-annotations.ts'
import { CHAT_COLUMN, CHAT_GUTTER } from './chat-column.ts'
import { ChatListHeader, LiveChatListFooter, type ChatListContext } from './chat-list-edges.tsx'
import type { ChatMessageListProps } from './chat-message-list-props.ts'
import { ChatSkeletonBody } from './chat-message-skeleton.tsx'
import {
  buildChatRows,
  findLatestAssistantMessageId,
  findStarterCardsMessageId,
  type ChatRenderItem,
} from './chat-rows.ts'
import { JumpToLiveEndButton } from './jump-to-live-end-button.tsx'
import { LIVE_END_ROW_ATTR, scrollToRenderedEnd } from './live-end.ts'
import { MessageBubble, type MessageBubbleProps } from './message-bubble.tsx'
import { useJumpToLiveEnd } from './use-jump-to-live-end.ts'
import { useLiveTurn } from './use-live-turn.ts'
import { useSteadyView } from './use-steady-view.ts'
import { useStickToBottom } from './use-stick-to-bottom.ts'

const RENDER_MARGIN = { top: 400, bottom: 600 }
const EDGE_FADE = 16

/**
 * Defined once, because React remounts a header or footer whose component type changes. Changing
 * data reaches them through `context` instead.
 */
const components: Components<ChatRenderItem, ChatListContext> = {
  Header: ChatListHeader,
  Footer: LiveChatListFooter,
}
/**
 * The index of a row shifts when older messages are added before it, so the identity of a row has
 * to come from its own key.
 */
const keyOf = (_index: number, { key }: ChatRenderItem) => key

/**
 * One shared array, because a new `[]` on each render would invalidate the memos that depend on
 * `wakeups`.
 */
const noWakeups: readonly ChatWakeup[] = []

/** Groups wakeups by the run that created them. They are shown below the reply of that run. */
const useWakeupsBySourceTask = (wakeups: readonly ChatWakeup[]): ReadonlyMap<string, ChatWakeup[]> =>
  useMemo(() => Map.groupBy(wakeups, ({ source_task_id }) => source_task_id ?? ''), [wakeups])

/**
 * `memo` compares the props one by one, so each of them must keep its reference between renders.
 * Cached rows, memoized maps and the stable callbacks below ensure this for rows that haven't
 * changed.
 */
const ChatRow = memo(function ChatRow({ isTail, ...bubble }: MessageBubbleProps & { isTail: boolean }) {
  const { message } = bubble.item
  return (
    <div
      data-qv="chat-message"
      data-role={message?.role ?? 'assistant'}
      className={cn('pb-5', CHAT_GUTTER)}
      {...(isTail && { [LIVE_END_ROW_ATTR]: '' })}
    >
      <div className={CHAT_COLUMN}>
        <MessageBubble {...bubble} />
      </div>
    </div>
  )
})

/** The messages of a chat. The list opens at the newest message and stays at the end until the user scrolls up. */
export function ChatMessageList(props: ChatMessageListProps) {
  const { messages, pendingTask, availability, active = true, revealKey = null, wakeups = noWakeups } = props
  const { hasOlderMessages = false, isFetchingOlderMessages = false, annotations, transformContent } = props
  // The element is kept twice. The state triggers the render in which the list receives its scroll
  // parent, and the ref lets callbacks read the current element, which is null while the page is
  // hidden.
  const [scrollEl, setScrollEl] = useState<HTMLElement | null>(null)
  const scrollRef = useRef<HTMLElement | null>(null)
  const list = useRef<VirtuosoHandle>(null)
  const fade = useScrollFade(scrollRef, EDGE_FADE)
  const attachScroller = useCallback((element: HTMLElement | null) => {
    scrollRef.current = element
    // React passes null when the page is hidden. The old element stays in the state, because the list would otherwise be
    // removed and lose its scroll position.
    if (element) setScrollEl(element)
  }, [])

  const { pendingTaskId, showStatusPill, liveTaskId } = useLiveTurn(messages, pendingTask)
  // The live row is appended last. With a user message `m1` and the live run `t1`, the keys are
  // `message:m1` and `task:t1`. When the reply is stored, its row takes over the key `task:t1`
  // with the kind `message`.
  const rows = useMemo(() => buildChatRows(messages, liveTaskId), [messages, liveTaskId])
  const tail = rows.at(-1)
  // Built from the messages and not from the rendered rows, so that the sequence also contains
  // files of messages that the virtualized list hasn't mounted.
  const files = useMemo(
    () => collectPreviewSequence(messages.map(({ id, content, attachments }) => ({ id, content, attachments }))),
    [messages],
  )
  // Finds the wakeup that a message refers to by its `wakeup_id`. The map below serves the other
  // direction, from a run to the wakeups it created.
  const wakeupsById = useMemo(() => new Map(wakeups.map((wakeup) => [wakeup.id, wakeup])), [wakeups])
  const wakeupsBySource = useWakeupsBySourceTask(wakeups)

  const pinToLiveEnd = useCallback(() => {
    // The list's own scrolling is the fallback if the rendered end can't be scrolled to. Both refs
    // may be null here, in which case nothing is scrolled.
    if (!scrollToRenderedEnd(scrollRef.current)) list.current?.scrollToIndex({ index: 'LAST', align: 'end' })
  }, [])
  // A list of several messages stays hidden until it has scrolled to the last one. A single message is shown at once,
  // so that a new chat isn't empty at first.
  const [startsAtEnd] = useState(rows.length === 1)
  // `startsAtEnd` keeps its value from the first render. A chat that opened with one message
  // therefore doesn't switch to the other initial props of the list when a second message arrives.
  const stick = useStickToBottom({ scrollEl, pinToLiveEnd, active, revealKey, startsAtEnd })
  const { hasReachedLiveEnd, disengage } = stick
  useSteadyView(scrollEl, stick.isFollowing, props.firstItemIndex ?? 0)
  useEntrance(scrollRef, hasReachedLiveEnd, active, props)
  useRevealSource(rows, list, disengage, annotations)

  // Callers usually create these functions during render. Stable wrappers prevent all rows from rerendering each time.
  const { onQuickAction, onRegenerateQuickActions } = props
  const latest = useLatest({ onQuickAction, onRegenerateQuickActions })
  const pick = useCallback((action: ChatQuickAction) => latest.current.onQuickAction?.(action), [latest])
  const regenerate = useCallback((message: ChatMessage) => latest.current.onRegenerateQuickActions?.(message), [latest])
  // The object is new on each render, but it is spread into the row, so only its values matter to
  // `memo`. The wrappers are passed only if the host provides a handler, since a wrapper by itself
  // would always look like one.
  const shared = {
    transformContent,
    onQuickAction: onQuickAction && pick,
    quickActionsDisabled: props.quickActionsDisabled ?? false,
    onRegenerateQuickActions: onRegenerateQuickActions && regenerate,
    latestAssistantMessageId: useMemo(() => findLatestAssistantMessageId(messages), [messages]),
    quickActionsPendingMessageId: props.quickActionsPendingMessageId,
    starterCardsMessageId: useMemo(() => findStarterCardsMessageId(messages), [messages]),
    annotatable: annotations !== undefined,
  }
  const context: ChatListContext = {
    isFetchingOlderMessages,
    showStatusPill,
    pendingTask,
    availability,
    isEmpty: rows.length === 0,
  }

  return (
    <PreviewSequenceProvider items={files}>
      <RichContentScrollRootProvider value={scrollRef}>
        <div
          ref={annotations?.cardRef}
          {...annotations?.captureProps}
          className="relative flex min-h-0 flex-1 flex-col"
        >
          <div
            ref={attachScroller}
            data-tab-scroll-root=""
            // Scrolls by keyboard.
            // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
            tabIndex={0}
            className={cn(
              'min-h-0 flex-1 overflow-y-auto focus-inset [scrollbar-gutter:stable_both-edges]',
              !hasReachedLiveEnd && scrollEl && 'invisible',
            )}
            style={{ overflowAnchor: 'none', ...fade }}
          >
            {scrollEl ? (
              <Virtuoso
                ref={list}
                customScrollParent={scrollEl}
                data={rows}
                context={context}
                components={components}
                computeItemKey={keyOf}
                firstItemIndex={rows.length > 0 ? (props.firstItemIndex ?? 0) : 0}
                {...(startsAtEnd
                  ? { initialItemCount: 1 }
                  : { initialTopMostItemIndex: { index: 'LAST', align: 'end' } })}
                increaseViewportBy={RENDER_MARGIN}
                totalListHeightChanged={stick.onContentHeightChanged}
                startReached={() => {
                  // The start can be reached again while a page is still loading. The check
                  // prevents a second request for it.
                  if (hasOlderMessages && !isFetchingOlderMessages) props.onLoadOlderMessages?.()
                }}
                itemContent={(_index, item) => (
                  <ChatRow
                    item={item}
                    isTail={item === tail}
                    isPending={item.taskId !== null && item.taskId === pendingTaskId}
                    wakeup={wakeupsById.get(item.message?.wakeup_id ?? '')}
                    createdWakeups={item.taskId ? wakeupsBySource.get(item.taskId) : undefined}
                    {...shared}
                  />
                )}
              />
            ) : (
              <div className={CHAT_GUTTER}>
                <div className={CHAT_COLUMN}>
                  <ChatSkeletonBody />
                </div>
              </div>
            )}
          </div>
          <JumpToLiveEnd
            scrollEl={scrollEl}
            goToLiveEnd={stick.goToLiveEnd}
            enabled={active && hasReachedLiveEnd}
            tail={tail}
          />
          {annotations?.popup}
        </div>
      </RichContentScrollRootProvider>
    </PreviewSequenceProvider>
  )
}

/**
 * Everything except `tail` goes to the hook unchanged. `tail` is undefined in an empty chat.
 */
interface JumpToLiveEndProps {
  scrollEl: HTMLElement | null
  goToLiveEnd: () => void
  enabled: boolean
  tail: ChatRenderItem | undefined
}

/**
 * The button that scrolls to the newest message. It subscribes to the number of transcript lines itself, so that a new
 * line doesn't rerender the list.
 */
function JumpToLiveEnd({ tail, ...options }: JumpToLiveEndProps) {
  // Only a live row has transcript lines to count. For other rows the query is disabled and the
  // count falls back to 0.
  const liveTaskId = (tail?.kind === 'live' && tail.taskId) || ''
  const { data: lineCount = 0 } = useQuery({
    ...taskMessagesOptions(liveTaskId),
    enabled: liveTaskId !== '',
    // The selected value is a number, so a change of the transcript that keeps its length doesn't
    // rerender the button.
    select: ({ length }) => length,
  })
  // The key of the tail changes with each new line and once more when the reply is stored:
  // `task:t1:3`, `task:t1:4`, then `task:t1:persisted`. A live row has no message and therefore
  // counts as a reply.
  const { visible, hasNewReply, jump } = useJumpToLiveEnd({
    ...options,
    tailKey: tail ? `${tail.key}:${tail.kind === 'live' ? lineCount : 'persisted'}` : null,
    tailIsReply: tail !== undefined && tail.message?.role !== 'user',
  })
  // `presence` outlasts `visible`, so that the button can animate out. It is inert meanwhile and
  // can't be clicked or focused.
  const { ref, presence } = usePresence<HTMLDivElement>(visible)
  return (
    presence && (
      <div
        ref={ref}
        data-presence={presence}
        inert={presence === 'leaving'}
        className={cn(
          'pointer-events-none absolute inset-x-0 bottom-3 z-10 flex justify-center [&>*]:pointer-events-auto',
          'motion-safe:data-[presence=entering]:animate-in motion-safe:data-[presence=entering]:duration-150 motion-safe:data-[presence=entering]:fade-in-0 motion-safe:data-[presence=entering]:zoom-in-92 motion-safe:data-[presence=entering]:slide-in-from-bottom-2',
          'motion-safe:data-[presence=leaving]:animate-out motion-safe:data-[presence=leaving]:duration-100 motion-safe:data-[presence=leaving]:fade-out-0 motion-safe:data-[presence=leaving]:slide-out-to-bottom-2',
        )}
      >
        <JumpToLiveEndButton hasNewReply={hasNewReply} onClick={jump} />
      </div>
    )
  )
}

/**
 * The next chat moves up into place from 16px below, and the previous one moves down from 16px
 * above. A fade changes only the opacity.
 */
const entranceStart = { next: 'translateY(16px)', prev: 'translateY(-16px)', fade: 'none' }

/** Calls `onRevealed` when the messages become visible, and animates them from the direction of the previous chat. */
function useEntrance(
  scroller: { readonly current: HTMLElement | null },
  isRevealed: boolean,
  active: boolean,
  { onRevealed, enterTransition = null }: ChatMessageListProps,
): void {
  // An effect event calls the latest `onRevealed` without being a dependency. A host that passes a
  // new function on each render thus doesn't trigger the effect again.
  const tellHost = useEffectEvent(() => onRevealed?.())
  // Runs again when a revealed chat becomes active again, so the host can be notified more than
  // once.
  useEffect(() => {
    if (isRevealed && active) tellHost()
  }, [isRevealed, active])

  const enter = useEffectEvent((element: HTMLElement) => {
    // Without a transition or with reduced motion, the messages appear at once and the attribute
    // isn't set.
    if (!enterTransition || prefersReducedMotion()) return
    element.setAttribute('data-chat-enter-transition', enterTransition)
    element.animate(
      [
        { opacity: 0, transform: entranceStart[enterTransition] },
        { opacity: 1, transform: 'none' },
      ],
      { duration: 150, easing: UI_EASE_OUT_CSS },
    )
  })
  // Doesn't depend on `active`, unlike the notification above. Returning to a chat that is already
  // revealed doesn't replay the animation.
  useEffect(() => {
    if (isRevealed && scroller.current) enter(scroller.current)
  }, [isRevealed, scroller])
}

/** Provides the function with which annotations scroll to their message. */
function useRevealSource(
  rows: readonly ChatRenderItem[],
  list: { readonly current: VirtuosoHandle | null },
  disengage: () => void,
  annotations: ChatAnnotations | undefined,
): void {
  // The function is replaced when the rows change, because it searches the rows it was created
  // with. Without annotations there is no ref, and nothing is provided.
  useImperativeHandle(
    annotations?.revealSourceRef,
    () => (messageId: string) => {
      // A live row has no message and can't be found by id. The result `false` tells the caller
      // that the message has no row, for example because it isn't loaded.
      const index = rows.findIndex(({ message }) => message?.id === messageId)
      if (index < 0) return false
      // Has to come before the scrolling, because a list that still follows its end could move
      // away from the message again.
      disengage()
      list.current?.scrollToIndex({ index, align: 'center' })
      return true
    },
    [rows, list, disengage],
  )
}
