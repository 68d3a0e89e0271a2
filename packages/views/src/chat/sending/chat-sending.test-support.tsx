import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import type { ApiClient } from '@quorvel/core/api/client.ts'
import { createChatStore, registerChatStore, useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import type { QueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { signInAs } from '../../testing/sign-in-as.ts'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { testCache } from '../../testing/test-cache.ts'
import { WindowProviders } from '../../testing/window-providers.tsx'

export const agent = (id: string, more: Partial<Agent> = {}) =>
  ({ id, name: id, owner_id: 'ana', runtime_id: 'r', ...more }) as Agent
export const session = (id: string, more: Partial<ChatSession> = {}): ChatSession => ({
  id,
  agent_id: 'fern',
  project_id: null,
  title: id,
  created_at: '2026-01-01T00:00:00Z',
  ...more,
})

type Answers = { [Name in keyof ApiClient]?: unknown }

/**
 * Opens the chat page in a workspace with the given chats and agents. Requests that aren't in `api` return empty
 * results.
 */
export async function openChats(given: { sessions?: ChatSession[]; agents?: Agent[]; api?: Answers } = {}) {
  const { sessions = [], agents = [agent('fern')], api = {} } = given
  setCurrentWorkspace('acme', 'ws')
  signInAs('ana')
  registerChatStore(createChatStore({ storage: defaultStorage }))
  await Promise.resolve()
  const client: QueryClient = testCache()
  const members = [{ user_id: 'ana', role: 'member' } as Member]
  client.setQueryData(agentListOptions('ws').queryKey, agents)
  client.setQueryData(memberListOptions('ws').queryKey, members)
  client.setQueryData(chatKeys.sessions('ws'), sessions)
  useFakeApi({
    listChatSessions: async () => sessions,
    listAgents: async () => agents,
    listMembers: async () => members,
    listRuntimes: async () => [],
    listProjects: async () => ({ projects: [], total: 0 }),
    listAgentTaskSnapshot: async () => [],
    getPendingChatTask: async () => ({}),
    listPendingChatTasks: async () => ({ tasks: [] }),
    listChatDraftRestores: async () => ({ restores: [] }),
    listMyChatWakeups: async () => [],
    ...api,
  })
  const wrapper = ({ children }: { children: ReactNode }) => (
    <WindowProviders client={client} navigation={stillNavigation()} slug="acme">
      {children}
    </WindowProviders>
  )
  return { client, wrapper, store: useChatStore.getState()! }
}
