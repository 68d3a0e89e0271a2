import '@quorvel/ui/styles.css'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import type { ChatMessage } from '@quorvel/core/types/chat.ts'
import { useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { openChats, session } from '../sending/chat-sending.test-support.tsx'
import ChatPage from './chat.tsx'

const answerOf = (id: string): ChatMessage => ({
  id: `m-${id}`,
  chat_session_id: id,
  role: 'assistant',
  content: `Words of ${id}`,
  created_at: '2026-01-01T00:00:00Z',
})

const addresses: string[] = []
function Page({ address }: { address: string }) {
  const [path, setPath] = useState(address)
  const move = (next: string) => {
    addresses.push(next)
    setPath(next)
  }
  const searchParams = new URLSearchParams(path.split('?')[1])
  return (
    <NavigationProvider value={stillNavigation({ pathname: '/acme/chat', searchParams, push: move, replace: move })}>
      <div style={{ height: 600, width: 1000 }}>
        <ChatPage />
      </div>
    </NavigationProvider>
  )
}

async function openPage(address: string) {
  const day = (id: string, of: number) => session(id, { created_at: `2026-01-0${of}T00:00:00Z` })
  const setChatSessionArchived = vi.fn(async () => undefined)
  const { wrapper } = await openChats({
    sessions: [day('new', 3), day('middle', 2), day('old', 1)],
    api: {
      listChatMessagesPage: async (id: string) => ({
        messages: [answerOf(id)],
        limit: 50,
        has_more: false,
        next_cursor: null,
      }),
      listChatSessionWakeups: async () => [],
      listTaskMessages: async () => [],
      setChatSessionArchived,
    },
  })
  addresses.length = 0
  return { screen: await render(<Page address={address} />, { wrapper }), setChatSessionArchived }
}

beforeEach(async () => {
  useChatStore.getState()?.setActiveSession(null)
  await page.viewport(1200, 800)
})

it('shows the chat that the address names, and names the one that is chosen, ready for typing', async () => {
  const { screen } = await openPage('/acme/chat?session=middle')
  await expect.element(screen.getByText('Words of middle')).toBeVisible()
  const composer = screen.getByRole('textbox', { name: 'Message fern' })
  await expect.element(composer).toHaveFocus()
  await screen.getByRole('row', { name: 'old', exact: true }).click()
  await expect.element(screen.getByText('Words of old')).toBeVisible()
  await expect.element(composer).toHaveFocus()
  expect(addresses).toContain('/acme/chat?session=old')
})

it('moves on to the next chat when the open one is archived', async () => {
  const { screen, setChatSessionArchived } = await openPage('/acme/chat?session=new')
  await screen.getByRole('button', { name: 'More actions', exact: true }).click()
  await screen.getByRole('menuitem', { name: 'Archive chat' }).click()
  await expect.element(screen.getByText('Words of middle')).toBeVisible()
  expect(setChatSessionArchived.mock.calls).toEqual([['new', true]])
})

it('starts a chat with the agent that the address names, once', async () => {
  useChatStore.getState()?.setActiveSession('old')
  const { screen } = await openPage('/acme/chat?agent=fern')
  await expect.element(screen.getByText('Chat with fern')).toBeVisible()
  expect(addresses).toEqual(['/acme/chat'])
})
