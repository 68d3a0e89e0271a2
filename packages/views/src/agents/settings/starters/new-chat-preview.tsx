import { selectConversationStarters } from '@quorvel/core/agents/conversation-starters.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { AgentStarter } from '@quorvel/core/types/agent.ts'
import { resolvePublicFileUrl } from '@quorvel/core/workspace/public-file-url.ts'
import { ActorAvatar } from '@quorvel/ui/components/actor-avatar.tsx'
import {
  ConversationStarterList,
  useFallbackConversationStarters,
} from '../../../chat/composer/conversation-starter-list.tsx'

interface NewChatPreviewProps {
  name: string
  description: string
  avatarUrl: string | null | undefined
  /** The agent's own conversation starters. If there are none, the default ones are shown. */
  starters: readonly AgentStarter[]
}

/** A preview of a new chat with the agent. It shows the profile as it is being edited. */
export function NewChatPreview({ name, description, avatarUrl, starters }: NewChatPreviewProps) {
  const { t } = useT('agents')
  const { t: ofChat } = useT('chat')
  const shown = selectConversationStarters(starters, useFallbackConversationStarters())
  const about = description.trim()
  return (
    <div className="overflow-hidden rounded-card border border-surface-border bg-surface">
      <div className="flex flex-col items-center gap-3 px-4 py-8 text-center">
        <ActorAvatar
          name={name}
          initials=""
          isAgent
          size="xl"
          avatarUrl={avatarUrl?.startsWith('/') ? resolvePublicFileUrl(avatarUrl) : avatarUrl}
        />
        <div className="w-full">
          <p className="text-title-sm wrap-anywhere">{ofChat(($) => $.empty_state.chat_with_named, { name })}</p>
          {about && <p className="mt-1 line-clamp-3 text-label font-normal text-muted-foreground">{about}</p>}
        </div>
        <ConversationStarterList starters={shown.starters} />
      </div>
      {shown.isFallback && (
        <p className="border-t border-border px-4 py-2 text-center text-caption text-muted-foreground">
          {t(($) => $.conversation_starters.preview_defaults)}
        </p>
      )}
    </div>
  )
}
