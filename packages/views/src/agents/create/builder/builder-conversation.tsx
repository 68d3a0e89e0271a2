/*
 * Lays out the builder's chat as a header, a message area, an error strip and a composer. It keeps
 * no chat state: messages, the pending task and errors come in as props, and sending, stopping and
 * retrying go out as callbacks. The message area shows one of four views, while the composer stays
 * in place below it. Both the composer and the suggested prompts end in the same `onSend`.
 */
import { stripBuilderDraft } from '@quorvel/core/agents/builder/draft-block.ts'
import type { RestoreDraftRequest, SendChat } from '@quorvel/core/chat/chat-controller.ts'
import { cn } from '@quorvel/core/lib/cn.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { ChatMessage, PendingChatTask } from '@quorvel/core/types/chat.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { MessageCircle, X } from 'lucide-react'
import { ChatInput } from '../../../chat/composer/chat-input.tsx'
import { CHAT_COLUMN, CHAT_GUTTER } from '../../../chat/messages/chat-column.ts'
import { ChatMessageList } from '../../../chat/messages/chat-message-list.tsx'
import { ChatMessageSkeleton } from '../../../chat/messages/chat-message-skeleton.tsx'
import { LoadFailed } from '../../../layout/collection-list/collection-page-state.tsx'
import { HealthDot } from '../../../runtimes/components/runtime-health.tsx'

interface BuilderConversationProps {
  /**
   * Also used to build the composer's draft and editor keys, so each session has its own: for the
   * id "s1" both are "agent-builder:s1".
   */
  sessionId: string
  messages: readonly ChatMessage[]
  /**
   * Checked first, so the skeleton hides a retry, an error view or messages that are already
   * there.
   */
  loading: boolean
  /** Loads the messages again. Only set if they could not be loaded. */
  onRetryMessages: (() => void) | undefined
  /**
   * Counts as a running task only once it has a `task_id`.
   */
  pendingTask: PendingChatTask | undefined
  /**
   * If false, the composer and the suggested prompts are disabled. Messages can still be read.
   */
  runtimeOnline: boolean
  /** Whether the saved form has been loaded. The composer is then focused. */
  isReady: boolean
  /**
   * Takes the parameters of `SendChat` that matter here. The composer also passes files, which are
   * dropped before this is called.
   */
  onSend: (text: string, commitInput?: Parameters<SendChat>[2]) => Promise<boolean>
  onStop: () => void
  /**
   * Passed through to the composer, which answers with `onRestoreDraftApplied`.
   */
  restoreDraftRequest: RestoreDraftRequest | null
  onRestoreDraftApplied: () => void
  /**
   * Shown between the messages and the composer, whichever view the message area has.
   */
  error: string | null
  /** Hides the error. Omit it for an error that must stay visible. */
  onDismissError?: (() => void) | undefined
}

/**
 * Keys of translations, not the texts themselves. `as const` keeps them as literals, so that the
 * lookup by key stays typed.
 */
const PROMPTS = ['prompt_review', 'prompt_research', 'prompt_assistant'] as const

/** The chat in which the user describes a new agent. */
export function BuilderConversation(props: BuilderConversationProps) {
  // Callbacks that are merely handed on are read from `props` directly. `onRetryMessages` among
  // them also selects the view that reports a failed load.
  const { sessionId, messages, loading, pendingTask, runtimeOnline, onSend, error, onDismissError } = props
  const { t } = useT('agents')
  const { t: ofModals } = useT('modals')
  const { t: ofChat } = useT('chat')
  const title = t(($) => $.creation_studio.builder.chat_title)
  // An object without an id is not enough, so the stop state appears only when there is a task to
  // refer to.
  const isRunning = pendingTask?.task_id !== undefined
  // The views are tried in order: loading, failed, messages, empty. A running task selects the
  // message list even if there are no messages yet, so the prompts cannot be clicked again during
  // a run. The live region stays mounted without an error, because screen readers announce changes
  // to an existing region more reliably than a region that has just been added. `focusRequest`
  // goes from 0 to 1 when the form is ready.
  return (
    <section aria-label={title} className="flex min-h-0 flex-1 flex-col">
      <header className="flex h-11 flex-none items-center justify-between gap-3 px-4">
        <h2 className="truncate text-title-sm">{title}</h2>
        <span className="flex flex-none items-center gap-1.5 text-caption text-muted-foreground">
          <HealthDot health={runtimeOnline ? 'online' : 'offline'} />
          {runtimeOnline
            ? t(($) => $.creation_studio.builder.runtime_online)
            : t(($) => $.creation_studio.builder.runtime_offline)}
        </span>
      </header>
      {loading ? (
        <ChatMessageSkeleton />
      ) : props.onRetryMessages ? (
        <LoadFailed
          className="min-h-0 flex-1"
          title={ofChat(($) => $.page.load_failed)}
          retryLabel={ofChat(($) => $.page.retry)}
          onRetry={props.onRetryMessages}
        />
      ) : messages.length > 0 || isRunning ? (
        <ChatMessageList
          messages={messages}
          pendingTask={pendingTask}
          availability={runtimeOnline ? 'online' : 'offline'}
          revealKey={sessionId}
          transformContent={stripBuilderDraft}
        />
      ) : (
        <EmptyConversation disabled={!runtimeOnline} onSend={(text) => void onSend(text)} />
      )}
      <div aria-live="polite" className={cn('flex-none', CHAT_GUTTER)}>
        {error && (
          <div
            className={cn(
              'mb-2 flex items-start gap-2 rounded-card bg-destructive-wash py-1.5 pr-1.5 pl-3 text-destructive',
              CHAT_COLUMN,
            )}
          >
            <p className="min-w-0 flex-1 py-0.5 text-label font-normal wrap-anywhere">{error}</p>
            {onDismissError && (
              <IconButton size="icon-xs" label={ofModals(($) => $.common.close)} onClick={onDismissError}>
                <X />
              </IconButton>
            )}
          </div>
        )}
      </div>
      <div className={cn('flex-none pb-3', CHAT_GUTTER)}>
        <div className={CHAT_COLUMN}>
          <ChatInput
            focusRequest={Number(props.isReady)}
            onSend={(text, _files, commitInput) => onSend(text, commitInput)}
            onStop={props.onStop}
            isRunning={isRunning}
            disabled={!runtimeOnline}
            agentRuntimeRequired={!runtimeOnline}
            agentName={title}
            draftKeyOverride={`agent-builder:${sessionId}`}
            editorKeyOverride={`agent-builder:${sessionId}`}
            restoreDraftRequest={props.restoreDraftRequest}
            onRestoreDraftApplied={props.onRestoreDraftApplied}
          />
        </div>
      </div>
    </section>
  )
}

/**
 * Stands in for the message list until there is a message or a running task. Since a click sends
 * at once, without passing through the composer, the prompts must be disabled together with it.
 */
function EmptyConversation({ disabled, onSend }: { disabled: boolean; onSend: (text: string) => void }) {
  const { t } = useT('agents')
  return (
    <div
      role="region"
      aria-label={t(($) => $.creation_studio.builder.empty_title)}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- scrolled by keyboard while its buttons are disabled
      tabIndex={disabled ? 0 : undefined}
      className="min-h-0 flex-1 overflow-y-auto focus-inset"
    >
      <div className="mx-auto flex min-h-full max-w-md flex-col justify-center gap-1 px-4 py-8">
        <h3 className="text-title">{t(($) => $.creation_studio.builder.empty_title)}</h3>
        <p className="mb-4 text-muted-foreground">{t(($) => $.creation_studio.builder.empty_description)}</p>
        {PROMPTS.map((key) => {
          // The translated text is both the button's label and the message sent, so the agent
          // receives the prompt in the user's language.
          const prompt = t(($) => $.creation_studio.builder[key])
          return (
            <button
              key={key}
              type="button"
              disabled={disabled}
              onClick={() => onSend(prompt)}
              className="mb-1 flex items-center gap-2.5 rounded-card border border-surface-border bg-surface px-3 py-2.5 text-left hover:bg-surface-hover disabled:opacity-50"
            >
              <MessageCircle size={16} aria-hidden className="flex-none text-muted-foreground" />
              {prompt}
            </button>
          )
        })}
      </div>
    </div>
  )
}
