import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { useSetChatSessionArchived } from '@quorvel/core/chat/chat-mutations.ts'
import { chatSessionsOptions } from '@quorvel/core/chat/chat-sessions.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { useQuery } from '@tanstack/react-query'
import { ChatThreadList } from '../../chat/sessions/chat-thread-list.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'

const noSessions: readonly ChatSession[] = []
const noAgents: readonly Agent[] = []

/** The list of chats, shown as a preview when the user hovers over Chat in the rail. */
export function ChatPeek() {
  const { t } = useT('chat')
  const ws = useWorkspaceId()
  const paths = useWorkspacePaths()
  const { push } = useNavigationActions()
  const { data: sessions = noSessions } = useQuery(chatSessionsOptions(ws))
  const { data: agents = noAgents } = useQuery(agentListOptions(ws))
  const activeSessionId = useChatStore((state) => state.activeSessionId)
  const { mutate: setArchived } = useSetChatSessionArchived()
  return (
    <>
      <PanelHeader title={t(($) => $.page.title)} />
      <ChatThreadList
        sessions={sessions}
        agents={agents}
        activeSessionId={activeSessionId}
        onSelectSession={({ id }) => push(paths.chatSession(id))}
        onArchive={({ id }) => setArchived({ sessionId: id, archived: true })}
      />
    </>
  )
}
