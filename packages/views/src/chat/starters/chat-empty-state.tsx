import { selectConversationStarters } from '@quorvel/core/agents/conversation-starters.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import { ActorAvatar } from '../../actors/actor-avatar.tsx'
import { ConversationStarterList, useFallbackConversationStarters } from '../composer/conversation-starter-list.tsx'

interface ChatEmptyStateProps {
  agent?: Agent | undefined
  /** False if the user has never had a chat. An introduction is then shown. */
  hasSessions?: boolean
  onPickPrompt?: ((prompt: string) => void) | undefined
}

/** Shown in a chat without messages. It describes the agent and suggests first messages. */
export function ChatEmptyState({ agent, hasSessions = true, onPickPrompt }: ChatEmptyStateProps) {
  const { t } = useT('chat')
  const { starters } = selectConversationStarters(agent?.conversation_starters, useFallbackConversationStarters())
  const description = agent?.description?.trim()
  return (
    <div className="flex min-h-0 flex-1 flex-col overflow-y-auto px-4">
      <div className="m-auto flex w-full max-w-sm flex-col items-center gap-2 py-6 text-center">
        {agent && <ActorAvatar actorType="agent" actorId={agent.id} size="xl" showStatusDot />}
        <h2 className="text-title text-balance">
          {agent
            ? t(($) => $.empty_state.chat_with_named, { name: agent.name })
            : t(($) => $.empty_state.first_time_title)}
        </h2>
        {description && <p className="line-clamp-4 text-body text-balance text-muted-foreground">{description}</p>}
        {!hasSessions && (
          <p className="text-body text-muted-foreground">{t(($) => $.empty_state.first_time_actions)}</p>
        )}
        {agent && (
          <ConversationStarterList
            starters={starters}
            className="mt-4"
            {...(onPickPrompt && { onPick: onPickPrompt })}
          />
        )}
      </div>
    </div>
  )
}
