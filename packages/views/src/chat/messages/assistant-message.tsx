import { isTaskMessageTaskId, taskMessagesOptions } from '@quorvel/core/chat/task-transcript.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatMessage, ChatQuickAction } from '@quorvel/core/types/chat.ts'
import { useQuery } from '@tanstack/react-query'
import { useMemo, useRef } from 'react'
import { AttachmentList } from '../../issues/timeline/thread/attachment-list.tsx'
import { OnboardingStarterCards } from '../starters/onboarding-starter-cards.tsx'
import { FailureBubble } from './failure-bubble.tsx'
import { MessageFooter } from './message-footer.tsx'
import { canonicalAnswerText } from './message-text.ts'
import { stripChatQuickActionsProtocol } from './quick-actions-protocol.ts'
import { QuickActions, QuickActionsSkeleton } from './quick-actions.tsx'
import { TimelineView } from './timeline-view.tsx'
import { timelineOf, type TransformContent } from './turn-timeline.ts'

interface AssistantMessageProps {
  taskId: string | null
  /** The stored message. Undefined while the agent is still replying. */
  message?: ChatMessage | undefined
  /** True if the chat is still waiting for this run. */
  isPending: boolean
  transformContent?: TransformContent | undefined
  onQuickAction?: ((action: ChatQuickAction) => unknown) | undefined
  quickActionsDisabled?: boolean
  onRegenerateQuickActions?: ((message: ChatMessage) => unknown) | undefined
  canRegenerateQuickActions?: boolean
  quickActionsPending?: boolean
  showStarterCards?: boolean
  /** The id of the message. Only set if the user can add annotations to it. */
  sourceId?: string | undefined
}

function NoResponseNotice() {
  const { t } = useT('chat')
  return <p className="text-body text-muted-foreground">{t(($) => $.message_list.no_response)}</p>
}

/**
 * Returns a run's transcript. If the cached transcript is older than the reply, it is refetched, because lines are only
 * added while a component subscribes to them.
 */
const useTurnMessages = (taskId: string | null, repliedAt: string | undefined) =>
  useQuery({
    ...taskMessagesOptions(taskId ?? ''),
    enabled: isTaskMessageTaskId(taskId),
    staleTime: ({ state }) => (repliedAt && state.dataUpdatedAt < Date.parse(repliedAt) ? 0 : Infinity),
  }).data

/** An agent's reply, both while it is being written and after it was stored. */
export function AssistantMessage(props: AssistantMessageProps) {
  const { taskId, message, isPending, transformContent, sourceId } = props
  const messages = useTurnMessages(taskId, message?.created_at)
  const isLive = !message
  const reply = useRef<HTMLDivElement>(null)
  const timeline = useMemo(() => {
    const transform = transformContent ?? ((text: string) => text)
    return timelineOf(messages, isLive ? (text) => transform(stripChatQuickActionsProtocol(text)) : transformContent)
  }, [messages, isLive, transformContent])

  if (message?.failure_reason)
    return (
      <FailureBubble
        reason={message.failure_reason}
        rawError={message.content}
        timeline={timeline}
        elapsedMs={message.elapsed_ms}
        createdAt={message.created_at}
      />
    )
  const isNoResponse = message?.message_kind === 'no_response'
  const answer = message && !isNoResponse ? canonicalAnswerText(message, transformContent) : ''
  return (
    <div ref={reply}>
      <TimelineView
        items={timeline}
        attachments={message?.attachments}
        phase={isLive ? 'streaming' : 'settled'}
        isStreaming={isLive}
        settledContent={answer.trim() === '' ? undefined : answer}
        sourceId={sourceId}
      />
      {isNoResponse && <NoResponseNotice />}
      {message && (
        <>
          <AttachmentList attachments={message.attachments} content={answer} className="mt-2" />
          <MessageFooter
            reply={reply}
            message={message}
            timeline={timeline}
            isPending={isPending}
            transformContent={transformContent}
          />
          <QuickActionSlot {...props} message={message} />
        </>
      )}
    </div>
  )
}

function QuickActionSlot({
  message,
  isPending,
  onQuickAction,
  quickActionsDisabled = false,
  onRegenerateQuickActions,
  canRegenerateQuickActions = false,
  quickActionsPending = false,
  showStarterCards = false,
}: AssistantMessageProps & { message: ChatMessage }) {
  if (!onQuickAction) return null
  const isDisabled = quickActionsDisabled || isPending
  if (showStarterCards) return <OnboardingStarterCards onPick={onQuickAction} disabled={isDisabled} />
  if (message.quick_actions?.length)
    return (
      <QuickActions
        actions={message.quick_actions}
        disabled={isDisabled}
        onSelect={onQuickAction}
        onRegenerate={
          onRegenerateQuickActions && canRegenerateQuickActions ? () => onRegenerateQuickActions(message) : undefined
        }
        pending={quickActionsPending}
      />
    )
  return quickActionsPending ? <QuickActionsSkeleton /> : null
}
