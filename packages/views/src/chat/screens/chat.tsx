import { useSetChatSessionProject } from '@quorvel/core/chat/chat-mutations.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import { useWorkspacePaths } from '@quorvel/core/paths/workspace-slug.tsx'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { IconButton } from '@quorvel/ui/components/icon-button.tsx'
import { useIsMobile } from '@quorvel/ui/hooks/use-is-mobile.ts'
import { ChevronLeft } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { useAppShell } from '../../layout/app-shell/app-shell.tsx'
import { BreadcrumbHeader } from '../../layout/breadcrumb-header.tsx'
import { ListColumn } from '../../layout/list-column/list-column.tsx'
import { PanelHeader } from '../../layout/list-column/panel-header.tsx'
import { useNavigationActions } from '../../navigation/navigation-context.tsx'
import { useReportedChange } from '../../platform/use-reported-change.ts'
import { useRegisterCommandBarContext } from '../../search/command-bar-context.ts'
import { NewChatButton } from '../agent-picker/new-chat-button.tsx'
import { QuickAgentBar } from '../agent-picker/quick-agent-bar.tsx'
import { useChatContextItems } from '../composer/use-chat-context-items.ts'
import { useChatController } from '../sending/use-chat-controller.ts'
import { ChatSessionHeader } from '../sessions/chat-session-header.tsx'
import { ChatThreadList } from '../sessions/chat-thread-list.tsx'
import { useChatAddress } from '../sessions/use-chat-address.ts'
import { useChatSessionPrefetch } from '../sessions/use-chat-session-prefetch.ts'
import { AgentDropdown } from '../window/agent-dropdown.tsx'
import { ChatConversation } from '../window/chat-conversation.tsx'
import { writeInComposer } from '../window/write-in-composer.ts'

interface SessionTransition {
  sessionId: string
  direction: 'next' | 'prev' | 'fade'
}

/** The chat page, with the list of chats next to the open one. Narrow windows show only one of the two. */
export default function ChatPage() {
  const { t } = useT('chat')
  const isCompact = useIsMobile()
  const chat = useChatController({ isActive: true })
  const { wsId, sessions, activeSessionId, currentSession, activeAgent } = chat
  const { push } = useNavigationActions()
  const paths = useWorkspacePaths()
  const prefetchSession = useChatSessionPrefetch({ wsId, sessions, activeSessionId })
  const contextItems = useChatContextItems(wsId)
  const [transition, setTransition] = useState<SessionTransition | null>(null)
  /** Whether a narrow window shows the composer of a new chat instead of the list. */
  const [isComposing, setComposing] = useState(false)

  const startChat = (agentId: string | undefined) => {
    if (agentId) useChatStore.getState()?.setSelectedAgentId(agentId)
    chat.handleNewChat()
    setComposing(true)
    push(agentId ? paths.chatWithAgent(agentId) : paths.chat())
  }
  /** Closes the open chat. A narrow window then shows the list of chats. */
  const leave = () => {
    setTransition(null)
    useChatStore.getState()?.setActiveSession(null)
    setComposing(false)
  }
  const isOpened = useChatAddress({
    activeSessionId,
    newChatAgentId: isCompact && !isComposing ? undefined : activeAgent?.id,
    onShowSession(sessionId) {
      const session = sessions.find(({ id }) => id === sessionId)
      if (session) chat.handleSelectSession(session)
      else useChatStore.getState()?.setActiveSession(sessionId)
    },
    onShowNewChat(agentId) {
      const store = useChatStore.getState()
      store?.setSelectedAgentId(agentId)
      store?.setActiveSession(null)
      setComposing(true)
      countOpened(null)
    },
    onShowList: isCompact ? leave : undefined,
  })

  const newChatRequest = useChatStore((state) => state.newChatRequest)
  // Opening a chat focuses its composer. Otherwise the typed message would trigger shortcuts.
  const [opened, setOpened] = useState({ sessionId: activeSessionId, count: 1 })
  const countOpened = (sessionId: string | null) => setOpened({ sessionId, count: opened.count + 1 })
  if (opened.sessionId !== activeSessionId) countOpened(activeSessionId)
  const select = (session: ChatSession) => {
    setTransition(null)
    countOpened(session.id)
    chat.handleSelectSession(session)
    push(paths.chatSession(session.id))
  }
  const handleArchive = (session: ChatSession) => {
    if (session.id === activeSessionId) {
      if (isCompact) leave()
      else {
        const { moved, target, direction } = chat.advanceSelectionAfterArchive(session)
        setTransition(moved && target ? { sessionId: target.id, direction: direction ?? 'fade' } : null)
      }
    }
    chat.archiveSession(session.id)
  }
  useChatCommands(currentSession, handleArchive)
  if (!isOpened) return null

  const list = (
    <>
      <PanelHeader as="h1" title={t(($) => $.page.title)}>
        <NewChatButton
          agents={chat.availableAgents}
          userId={chat.userId}
          onStart={(agent: Agent | undefined) => startChat(agent?.id)}
        />
      </PanelHeader>
      <QuickAgentBar agents={chat.availableAgents} onStart={({ id }) => startChat(id)} />
      <ChatThreadList
        sessions={sessions}
        agents={chat.agents}
        activeSessionId={activeSessionId}
        onSelectSession={select}
        onArchive={handleArchive}
        onPrefetchSession={(sessionId) => void prefetchSession(sessionId)}
      />
    </>
  )
  const back = isCompact && (
    <IconButton label={t(($) => $.page.back)} onClick={leave}>
      <ChevronLeft size={16} />
    </IconButton>
  )
  const conversation = (
    // Takes the focus when a message is pressed, so that letters go to the message field instead of acting as shortcuts.
    <section
      data-qv="open-chat"
      tabIndex={-1}
      {...writeInComposer}
      className="flex min-w-0 flex-1 flex-col outline-none"
    >
      {currentSession ? (
        <ChatSessionHeader session={currentSession} agent={activeAgent} onArchive={handleArchive} leading={back} />
      ) : (
        <BreadcrumbHeader
          leading={back}
          segments={[]}
          leaf={<h2 className="truncate text-title-sm">{t(($) => $.window.untitled)}</h2>}
        />
      )}
      <ChatConversation
        chat={chat}
        focusRequest={chat.focusInputRequest + opened.count + newChatRequest}
        contextItems={contextItems}
        enterTransition={transition?.sessionId === activeSessionId ? transition.direction : null}
        leftAdornment={
          activeSessionId === null && (
            <AgentDropdown
              agents={chat.availableAgents}
              activeAgent={activeAgent}
              userId={chat.userId}
              onSelect={chat.handleSelectAgent}
            />
          )
        }
      />
    </section>
  )
  if (!isCompact) return <Columns list={list}>{conversation}</Columns>
  return activeSessionId !== null || isComposing ? (
    <div className="flex h-full">{conversation}</div>
  ) : (
    <div className="flex h-full flex-col bg-sidebar">{list}</div>
  )
}

/** Offers the open chat's commands in the command palette. */
function useChatCommands(session: ChatSession | undefined, archive: (session: ChatSession) => void): void {
  const { t } = useT('search')
  const report = useReportedChange()
  const { mutateAsync: setProject } = useSetChatSessionProject()
  const changeProject = async (sessionId: string, projectId: string | null) => {
    await report(
      () => setProject({ sessionId, projectId }),
      t(($) => $.toast.update_failed),
    )
  }
  const latest = useLatest({ archive, changeProject })
  useRegisterCommandBarContext(
    useMemo(
      () =>
        session
          ? {
              kind: 'chat',
              session,
              archive: (archived) => latest.current.archive(archived),
              changeProject: (projectId) => void latest.current.changeProject(session.id, projectId ?? null),
            }
          : null,
      [session, latest],
    ),
  )
}

function Columns({ list, children }: { list: ReactNode; children: ReactNode }) {
  const shell = useAppShell()
  return (
    <div className="flex h-full">
      <ListColumn collapsed={shell?.listCollapsed} width="list">
        {list}
      </ListColumn>
      {children}
    </div>
  )
}
