/*
 * Runs the chat page in a browser against a fake API and checks what the user sees, where the
 * focus is and which addresses the page navigates to. Tests open the page through `openPage`, or
 * call `preparePage` themselves if they need a step of their own before rendering. `Page` plays
 * the router: it keeps a history in its state, passes the query of the last entry to the chat page
 * and adds each navigation to `addresses`. The stores and `addresses` outlive a test, so drafts,
 * active chat and addresses are cleared before the next one renders.
 */
import '@quorvel/ui/styles.css'
import { useChatDraftStore } from '@quorvel/core/chat/chat-draft-store.ts'
import { useChatStore } from '@quorvel/core/chat/chat-store.ts'
import { makeIssue } from '@quorvel/core/issues/testing/fake-api.ts'
import { isPortalLayerShortcutTarget } from '@quorvel/core/shortcuts/shortcut-target.ts'
import type { Agent } from '@quorvel/core/types/agent.ts'
import type { ChatMessage, ChatSession } from '@quorvel/core/types/chat.ts'
import { Activity, useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { NavigationProvider } from '../../navigation/navigation-context.tsx'
import { stillNavigation } from '../../testing/still-navigation.ts'
import { agent, openChats, session } from '../sending/chat-sending.test-support.tsx'
import ChatPage from './chat.tsx'

/**
 * The text contains the chat's id, so the visible words tell which chat is open.
 */
const answerOf = (id: string): ChatMessage => ({
  id: `m-${id}`,
  chat_session_id: id,
  role: 'assistant',
  content: `Words of ${id}`,
  created_at: '2026-01-01T00:00:00Z',
})

/**
 * Holds pushed and replaced addresses in order, from every `Page` that is mounted. The starting
 * address and steps back aren't recorded.
 */
const addresses: string[] = []
function Page({ address }: { address: string }) {
  const [history, setHistory] = useState([address])
  // `replaced` is the number of entries to drop from the end. With the history [a, b], pushing c
  // gives [a, b, c] and replacing gives [a, c].
  const move = (next: string, replaced: number) => {
    addresses.push(next)
    setHistory((held) => [...held.slice(0, held.length - replaced), next])
  }
  const push = (next: string) => move(next, 0)
  const replace = (next: string) => move(next, 1)
  // An address without a query gives empty parameters, and so does going back past the first
  // entry.
  const searchParams = new URLSearchParams(history.at(-1)?.split('?')[1])
  return (
    <NavigationProvider value={stillNavigation({ pathname: '/acme/chat', searchParams, push, replace })}>
      <button onClick={() => setHistory((held) => held.slice(0, -1))}>Back</button>
      <div style={{ height: 600, width: 1000 }}>
        <ChatPage />
      </div>
    </NavigationProvider>
  )
}

interface Given {
  sessions?: ChatSession[]
  agents?: Agent[]
  api?: object
}

const day = (id: string, of: number) => session(id, { created_at: `2026-01-0${of}T00:00:00Z` })
const threeChats = [day('new', 3), day('middle', 2), day('old', 1)]

async function preparePage(given: Given = {}) {
  const { sessions = threeChats, agents = [agent('fern')], api = {} } = given
  const setChatSessionArchived = vi.fn(async () => undefined)
  // `api` is spread last, so a test's method replaces the default one of the same name.
  const { wrapper } = await openChats({
    agents,
    sessions,
    api: {
      listChatMessagesPage: async (id: string) => ({
        messages: [answerOf(id)],
        limit: 50,
        has_more: false,
        next_cursor: null,
      }),
      listChatSessionWakeups: async () => [],
      listTaskMessages: async () => [],
      listPinnedChatAgents: async () => [],
      setChatSessionArchived,
      ...api,
    },
  })
  useChatDraftStore.setState({ inputDrafts: {} })
  addresses.length = 0
  return { wrapper, setChatSessionArchived }
}

async function openPage(address: string, given?: Given) {
  const { wrapper, setChatSessionArchived } = await preparePage(given)
  return { screen: await render(<Page address={address} />, { wrapper }), setChatSessionArchived }
}

// Tests leave an active chat in the store, and one narrows the window. Both would carry over to
// the next test.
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

it('marks only the chat in its URL as read, not the one that was open last', async () => {
  const markChatSessionRead = vi.fn(async () => undefined)
  const { wrapper } = await preparePage({
    sessions: threeChats.map((chat) => ({ ...chat, has_unread: true })),
    api: { markChatSessionRead },
  })
  // The store names a different chat than the address. As all three are unread, a page that
  // followed the store even briefly would add `new` to the calls.
  useChatStore.getState()?.setActiveSession('new')
  const screen = await render(<Page address="/acme/chat?session=old" />, { wrapper })
  await expect.element(screen.getByText('Words of old')).toBeVisible()
  await vi.waitFor(() => expect(markChatSessionRead).toHaveBeenCalled())
  expect(markChatSessionRead.mock.calls).toEqual([['old']])
})

it('shows each reply after its question, also if the server lists the queued question before it', async () => {
  const message = (id: string, role: ChatMessage['role'], task_id: string) => ({ ...answerOf(id), role, task_id })
  // The task ids pair the messages: the reply to `a` comes third from the server but must be shown
  // second, before the question of `b`.
  const messages = [
    message('first question', 'user', 'a'),
    message('queued question', 'user', 'b'),
    message('first reply', 'assistant', 'a'),
    message('second reply', 'assistant', 'b'),
  ]
  const { screen } = await openPage('/acme/chat?session=middle', {
    api: { listChatMessagesPage: async () => ({ messages, limit: 50, has_more: false, next_cursor: null }) },
  })
  // `elements()` doesn't wait, so the last reply must be visible before the order is read.
  await expect.element(screen.getByText('Words of second reply')).toBeVisible()
  const shown = screen.getByText(/^Words of/).elements()
  expect(shown.map(({ textContent }) => textContent)).toEqual(
    ['first question', 'first reply', 'queued question', 'second reply'].map((id) => `Words of ${id}`),
  )
})

it('moves on to the next chat when the open one is archived', async () => {
  const { screen, setChatSessionArchived } = await openPage('/acme/chat?session=new')
  await screen.getByRole('button', { name: 'More actions', exact: true }).click()
  await screen.getByRole('menuitem', { name: 'Archive chat' }).click()
  await expect.element(screen.getByText('Words of middle')).toBeVisible()
  expect(setChatSessionArchived.mock.calls).toEqual([['new', true]])
})

it('starts a chat with a pinned agent, listed by position', async () => {
  const { screen } = await openPage('/acme/chat?session=middle', {
    agents: ['fern', 'moss', 'reed'].map((id) => agent(id)),
    api: {
      // Sorted by position this is moss, reed, gone. No agent has the id `gone`, so two buttons
      // remain, and fern isn't pinned.
      listPinnedChatAgents: async () => [
        { agent_id: 'reed', position: 2 },
        { agent_id: 'gone', position: 3 },
        { agent_id: 'moss', position: 1 },
      ],
    },
  })
  const bar = screen.getByRole('group', { name: 'Pinned agents' })
  await expect.element(bar).toBeVisible()
  const buttons = bar.getByRole('button').elements()
  expect(buttons.map((button) => button.ariaLabel)).toEqual(['Chat with moss', 'Chat with reed'])
  await bar.getByRole('button', { name: 'Chat with reed' }).click()
  await expect.element(screen.getByRole('textbox', { name: 'Message reed' })).toHaveFocus()
  expect(addresses.at(-1)).toBe('/acme/chat?agent=reed')
})

it('starts a chat with the agent that the address names', async () => {
  useChatStore.getState()?.setActiveSession('old')
  const { screen } = await openPage('/acme/chat?agent=moss', { agents: [agent('fern'), agent('moss')] })
  await expect.element(screen.getByText('Chat with moss')).toBeVisible()
})

it('returns to a new chat with its agent and text by Back, and then to the chat before it', async () => {
  const { screen } = await openPage('/acme/chat?session=middle', { agents: [agent('fern'), agent('moss')] })
  const back = screen.getByRole('button', { name: 'Back', exact: true })
  await screen.getByRole('button', { name: 'New chat' }).click()
  await screen.getByRole('option', { name: 'moss' }).click()
  const composer = screen.getByRole('textbox', { name: 'Message moss' })
  await expect.element(composer).toHaveFocus()
  await userEvent.keyboard('Begun')
  await screen.getByRole('row', { name: 'old', exact: true }).click()
  await expect.element(screen.getByText('Words of old')).toBeVisible()
  // The entries are now the middle chat, the new chat with moss and the old chat, so two steps
  // back pass through the draft.
  await back.click()
  await expect.element(composer).toHaveTextContent('Begun')
  await expect.element(composer).toHaveFocus()
  await back.click()
  await expect.element(screen.getByText('Words of middle')).toBeVisible()
})

it('returns to the list by Back in a narrow window', async () => {
  const { screen } = await openPage('/acme/chat')
  await page.viewport(600, 800)
  const row = screen.getByRole('row', { name: 'old', exact: true })
  await row.click()
  await expect.element(screen.getByText('Words of old')).toBeVisible()
  // The button of `Page` comes first in the document, before a button of the same name that the
  // chat page may show.
  await screen.getByRole('button', { name: 'Back', exact: true }).first().click()
  await expect.element(row).toBeVisible()
})

it('follows the chat that another tab has opened, so that the floating window keeps it, too', async () => {
  const { wrapper } = await preparePage()
  const firstPage = <Page address="/acme/chat?session=middle" />
  // `Activity` keeps the state of the hidden page but cleans up its effects. The second page is
  // mounted just while the first is hidden, and then makes its chat the active one.
  const tabs = (isFirstOpen: boolean) => (
    <>
      <Activity mode={isFirstOpen ? 'visible' : 'hidden'}>{firstPage}</Activity>
      {!isFirstOpen && <Page address="/acme/chat?session=old" />}
    </>
  )
  const screen = await render(tabs(true), { wrapper })
  const openChat = () => useChatStore.getState()?.activeSessionId
  await expect.poll(openChat).toBe('middle')
  await screen.rerender(tabs(false))
  await expect.poll(openChat).toBe('old')
  await screen.rerender(tabs(true))
  // The first page's own history still ends at `middle`. When it is visible again it must navigate
  // to `old`, not put `middle` back into the store.
  await expect.poll(() => addresses.at(-1)).toBe('/acme/chat?session=old')
  expect(openChat()).toBe('old')
})

it('saves a chat title that is being typed when its row is scrolled out of view', async () => {
  const updateChatSession = vi.fn(async (..._request: unknown[]) => undefined)
  // Names are matched as substrings here, so the padding matters: an unpadded `chat-1` would also
  // find `chat-10`. A hundred rows are more than fit in the window, so `chat-00` can leave the
  // view.
  const sessions = Array.from({ length: 100 }, (_, index) => session(`chat-${String(index).padStart(2, '0')}`))
  const { screen } = await openPage('/acme/chat', { sessions, api: { updateChatSession } })
  await screen.getByRole('row', { name: 'chat-00' }).click({ button: 'right' })
  await screen.getByRole('menuitem', { name: 'Rename chat' }).click()
  await expect.element(screen.getByRole('textbox', { name: 'Rename chat' })).toHaveFocus()
  await userEvent.keyboard('Release')
  // The browser limits this to the greatest possible scroll position, so the list goes to its end.
  // No key has confirmed the title, so the request must come from the scrolling itself.
  document.querySelector('[data-chat-session-scroller]')!.scrollTop = 1e5
  await expect.element(screen.getByRole('row', { name: 'chat-99' })).toBeInViewport()
  await expect.poll(() => updateChatSession.mock.calls).toEqual([['chat-00', { title: 'Release' }]])
})

it('moves the focus to the message field when a key ends the renaming of a chat', async () => {
  const { screen } = await openPage('/acme/chat?session=middle')
  const composer = screen.getByRole('textbox', { name: 'Message fern' })
  // Locators are evaluated at each use, so this one finds the field in the list as well as the one
  // in the header.
  const field = screen.getByRole('textbox', { name: 'Rename chat' })
  const startInList = async () => {
    await screen.getByRole('row', { name: 'old', exact: true }).click({ button: 'right' })
    await screen.getByRole('menuitem', { name: 'Rename chat' }).click()
  }
  const startInHeader = () => screen.getByRole('button', { name: 'middle', exact: true }).click()
  // Four rounds run on the same page: both places, each ended with Enter and with Escape. A round
  // can start because the one before has closed its field.
  for (const start of [startInList, startInHeader])
    for (const key of ['{Enter}', '{Escape}']) {
      await start()
      await expect.element(field).toHaveFocus()
      await userEvent.keyboard(key)
      await expect.element(composer).toHaveFocus()
    }
})

it('types in the message field after a note on a reply has closed', async () => {
  const { screen } = await openPage('/acme/chat?session=middle')
  const reply = screen.getByText('Words of middle')
  // A double click selects a word. The position near the corner lands on the text, while the
  // centre of a wide paragraph could be blank.
  await reply.dblClick({ position: { x: 10, y: 10 } })
  await screen.getByRole('button', { name: 'Add note' }).click()
  await expect.element(screen.getByRole('textbox', { name: 'Note', exact: true })).toHaveFocus()
  await userEvent.keyboard('Which ones?{Enter}')
  await expect.element(screen.getByRole('button', { name: '1 note' })).toBeVisible()
  // Nothing is clicked before this, so the letters reach the message field only if closing the
  // note has moved the focus there.
  await userEvent.keyboard('Thanks')
  await expect.element(screen.getByRole('textbox', { name: 'Message fern' })).toHaveTextContent('Thanks')
})

it('keeps letters from acting as shortcuts in an archived chat, and says that it is archived despite a draft', async () => {
  const { wrapper } = await preparePage({ sessions: [session('done', { status: 'archived' })] })
  useChatDraftStore.setState({ inputDrafts: { done: 'Never sent' } })
  const screen = await render(<Page address="/acme/chat?session=done" />, { wrapper })
  await expect.element(screen.getByText('Never sent')).toBeVisible()
  await expect.element(screen.getByText('This chat is archived')).toBeVisible()
  await expect.poll(() => isPortalLayerShortcutTarget(document.activeElement)).toBe(true)
})

it('Escape closes the list of mentions before a question in the list of chats', async () => {
  const { screen } = await openPage('/acme/chat?session=middle', {
    sessions: [...threeChats, session('done', { status: 'archived' })],
    api: {
      searchIssues: async () => ({ issues: [makeIssue({ id: 'i', identifier: 'QRV-1', title: 'Lost edits' })] }),
      searchProjects: async () => ({ projects: [] }),
    },
  })
  const composer = screen.getByRole('textbox', { name: 'Message fern' })
  // The exact name separates this button, which confirms the deletion, from `Delete chat`, which
  // asks for it.
  const question = screen.getByRole('button', { name: 'Delete', exact: true })
  const mentions = screen.getByRole('option', { name: /Lost edits/ })
  await composer.click()
  await screen.getByRole('button', { name: 'Archived chats' }).click()
  await screen.getByRole('row', { name: 'done', exact: true }).hover()
  await screen.getByRole('button', { name: 'Delete chat' }).click()
  // The focus is still in the message field while the question is open, so Escape could concern
  // the question or the mentions opened next. The first press must close the mentions, the second
  // the question.
  await expect.element(composer).toHaveFocus()
  await userEvent.keyboard('@lost')
  await expect.element(mentions).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(mentions).not.toBeInTheDocument()
  await expect.element(question).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(question).not.toBeInTheDocument()
})
