import { agentListOptions } from '@quorvel/core/agents/agent-list.ts'
import { DRAFT_NEW_SESSION } from '@quorvel/core/chat/chat-draft-store.ts'
import { createChatStore, registerChatStore, useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { defaultStorage } from '@quorvel/core/platform/storage.ts'
import { setCurrentWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { Member } from '@quorvel/core/types/workspace.ts'
import { memberListOptions } from '@quorvel/core/workspace/members.ts'
import { expect, it, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { signInAs } from '../testing/sign-in-as.ts'
import { stillNavigation } from '../testing/still-navigation.ts'
import { testCache } from '../testing/test-cache.ts'
import { WindowProviders } from '../testing/window-providers.tsx'
import { useStartChatWithDraft } from './use-start-chat-with-draft.ts'

const agent = (id: string, more: Partial<Agent> = {}) =>
  ({ id, name: id, owner_id: 'ana', visibility: 'workspace', ...more }) as Agent
const archived = { archived_at: '2026-01-01T00:00:00Z' }

it.each([
  { selected: 'b c', agents: [agent('a'), agent('b c')], opens: '/acme/chat?agent=b%20c' },
  { selected: 'b', agents: [agent('a'), agent('b', archived)], opens: '/acme/chat?agent=a' },
  { selected: 'b', agents: [agent('b', archived)], opens: undefined },
])('opens a chat with $selected, or another agent: $opens', async ({ selected, agents, opens }) => {
  setCurrentWorkspace('acme', 'ws')
  signInAs('ana')
  registerChatStore(createChatStore({ storage: defaultStorage }))
  await Promise.resolve()
  useChatStore.getState()?.setSelectedAgentId(selected)
  const client = testCache()
  client.setQueryData(agentListOptions('ws').queryKey, agents)
  client.setQueryData(memberListOptions('ws').queryKey, [{ user_id: 'ana', role: 'owner' } as Member])
  const push = vi.fn<(path: string) => void>()
  const { result } = await renderHook(useStartChatWithDraft, {
    wrapper: ({ children }) => (
      <WindowProviders client={client} navigation={stillNavigation({ push })} slug="acme">
        {children}
      </WindowProviders>
    ),
  })
  useChatStore.getState()?.setInputDraft(DRAFT_NEW_SESSION, 'Begun earlier')
  result.current?.('Go on with **this**')
  expect(push.mock.calls).toEqual(opens ? [[opens]] : [])
  expect(useChatStore.getState()?.inputDrafts[DRAFT_NEW_SESSION]).toBe(
    opens ? 'Begun earlier\n\nGo on with **this**' : 'Begun earlier',
  )
  useChatStore.getState()?.clearInputDraft(DRAFT_NEW_SESSION)
})
