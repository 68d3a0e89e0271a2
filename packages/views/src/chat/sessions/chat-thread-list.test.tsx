/*
 * Runs the chat list, its scrolling history list and the chat header in a browser, and checks them
 * through the text, focus and clicks a user meets. The list tests go through one helper, which
 * sets up the chats and pending runs, renders the list and hands back the query client and
 * callback spies. Tests then change the query cache or press buttons, and check both the page and
 * the calls to the fake API. The stylesheet matters here, because visibility, scroll position and
 * click targets depend on real layout.
 */
import '@quorvel/ui/styles.css'
import { useChatDraftStore } from '@quorvel/core/chat/chat-draft-store.ts'
import { chatKeys } from '@quorvel/core/chat/keys.ts'
import type { ChatSession } from '@quorvel/core/types/chat.ts'
import { Toaster } from '@quorvel/ui/testing/toaster.tsx'
import { afterEach, expect, it, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { agent, openChats, session } from '../sending/chat-sending.test-support.tsx'
import { ChatSessionHeader } from './chat-session-header.tsx'
import { ChatThreadList } from './chat-thread-list.tsx'
import { SessionHistoryList } from './session-history-list.tsx'

// The draft store lives outside React and outlasts a test, so a prompt restored for one chat would
// still be there in the next test without this reset.
afterEach(() => useChatDraftStore.setState(useChatDraftStore.getInitialState()))

/**
 * Fields in `more` are spread last and so win: `last('Hello', { role: 'user' })` gives a message
 * by the user instead of the assistant.
 */
const last = (content: string, more = {}) => ({
  role: 'assistant' as const,
  content,
  created_at: '2026-01-01',
  ...more,
})

/**
 * Each id in `pending` becomes a run with the task id `t-<id>`, so 'busy' is stopped as 't-busy'.
 * Entries in `api` are spread after the default and can replace it. The chat with the id 'open' is
 * the active one.
 */
async function openList(sessions: ChatSession[], api: object = {}, pending: string[] = []) {
  const tasks = pending.map((id) => ({ task_id: `t-${id}`, chat_session_id: id }))
  const opened = await openChats({
    sessions,
    agents: [agent('fern')],
    api: { listPendingChatTasks: async () => ({ tasks }), ...api },
  })
  // The cache gets the same tasks the API would return, so the runs are known at the first render
  // and a later fetch doesn't change them.
  opened.client.setQueryData(chatKeys.pendingTasks('ws'), { tasks })
  const onSelectSession = vi.fn<(chosen: ChatSession) => void>()
  const onArchive = vi.fn<(chosen: ChatSession) => void>()
  const screen = await render(
    <ChatThreadList
      sessions={sessions}
      agents={[agent('fern')]}
      activeSessionId="open"
      onSelectSession={onSelectSession}
      onArchive={onArchive}
    />,
    { wrapper: opened.wrapper },
  )
  return { ...opened, screen, onSelectSession, onArchive }
}
/**
 * Looks in the DOM at the moment of the call and doesn't wait; the result is null when the chat
 * has no row on the page.
 */
const row = (id: string) => document.querySelector<HTMLElement>(`[data-chat-thread-row="${id}"]`)

it('tells in each row what happened last, and how much is unread', async () => {
  await openList([
    session('open', { unread_count: 3, last_message: last('Read **this**') }),
    session('many', { unread_count: 150, last_message: last('News') }),
    session('failed', { last_message: last('', { failure_reason: 'timeout', message_kind: 'wakeup' }) }),
    session('mine', { last_message: last('Hello', { role: 'user' }) }),
    session('  ', { title: '  ' }),
  ])
  // The pattern ends at the message although three replies are unread: the active chat shows no
  // count.
  expect(row('open')?.textContent).toMatch(/Read this$/)
  // 150 is above the highest shown count of 99, so the badge reads "99+".
  expect(row('many')?.textContent).toMatch(/News99\+$/)
  // This message has both a failure reason and the kind 'wakeup'; the failure must win.
  expect(row('failed')?.textContent).toMatch(/The run failed$/)
  expect(row('mine')?.textContent).toMatch(/You: Hello$/)
  expect(row('  ')?.textContent).toMatch(/^New chat.*No messages yet$/)
})

it('scrolls to the open chat, but not when the order changes', async () => {
  const sessions = Array.from({ length: 80 }, (_, index) => session(`chat ${index}`))
  const list = (shown: ChatSession[]) => (
    <SessionHistoryList
      sessions={shown}
      activeSessionId="chat 70"
      maxHeight={200}
      renderRow={({ id }) => <div role="row">{id}</div>}
    />
  )
  const screen = await render(list(sessions))
  const open = screen.getByText('chat 70', { exact: true })
  await expect.element(open).toBeInViewport()
  // Chat 70 moves to the top while the list stays scrolled down. Its row then leaves the document,
  // because rows far from the visible part aren't rendered; a list that followed the chat would
  // keep it.
  await screen.rerender(list([sessions[70]!, ...sessions.toSpliced(70, 1)]))
  await expect.element(open).not.toBeInTheDocument()
})

it('says that there are no chats only when they have been loaded', async () => {
  // The promise never settles, so once the query is reset it stays in its loading state for the
  // rest of the test.
  const { client, screen } = await openList([], { listChatSessions: () => new Promise(() => {}) })
  const note = screen.getByText('No chats yet')
  await expect.element(note).toBeVisible()
  void client.resetQueries({ queryKey: chatKeys.sessions('ws') })
  await expect.element(note).not.toBeInTheDocument()
})

it('stops a run after a question, and keeps its prompt for the composer of that chat', async () => {
  const taken = { chat_session_id: 'busy', message_id: 'm', content: 'Again', attachments: [], restore_to_input: true }
  const cancelTaskById = vi.fn(async (..._request: unknown[]) => ({ cancelled_chat_message: taken }))
  const { screen, onSelectSession } = await openList([session('busy')], { cancelTaskById }, ['busy'])
  // The row's buttons ignore the pointer until the row is hovered or has focus within it.
  row('busy')!.focus()
  await screen.getByRole('button', { name: 'Stop run' }).click()
  // Without `exact`, the name 'Stop' would also match 'Stop run'.
  await screen.getByRole('button', { name: 'Stop', exact: true }).click()
  await vi.waitFor(() =>
    expect(useChatDraftStore.getState().pendingSendRestores['busy']).toMatchObject([{ id: 'm', content: 'Again' }]),
  )
  expect(cancelTaskById.mock.calls).toEqual([['t-busy']])
  // The buttons lie inside a clickable row, so this proves that pressing them doesn't open the
  // chat as well.
  expect(onSelectSession).not.toHaveBeenCalled()
})

it('a double click on "Delete chat" does not also confirm the deletion', async () => {
  const deleteChatSession = vi.fn(async () => undefined)
  const { screen } = await openList([session('old', { status: 'archived' })], { deleteChatSession })
  await screen.getByRole('button', { name: 'Archived chats' }).click()
  row('old')!.focus()
  // Aims low in the button, at the height of the row's second line, where the confirmation appears
  // after the first click. The second click therefore falls where it could do harm.
  const lowerPart = { position: { x: 14, y: 24 } }
  await screen.getByRole('button', { name: 'Delete chat' }).dblClick(lowerPart)
  const confirm = screen.getByRole('button', { name: 'Delete', exact: true })
  await expect.element(confirm).toBeVisible()
  expect(deleteChatSession).not.toHaveBeenCalled()
  await confirm.click()
  await vi.waitFor(() => expect(deleteChatSession).toHaveBeenCalledOnce())
})

it('asks again before it stops the next run', async () => {
  const { client, screen } = await openList([session('busy')], {}, ['busy'])
  // Replaces the whole list of pending tasks, so calling it without ids means that no run is left.
  const showRuns = (...ids: string[]) =>
    client.setQueryData(chatKeys.pendingTasks('ws'), {
      tasks: ids.map((id) => ({ task_id: id, chat_session_id: 'busy' })),
    })
  row('busy')!.focus()
  await screen.getByRole('button', { name: 'Stop run' }).click()
  await expect.element(screen.getByRole('button', { name: 'Stop', exact: true })).toBeVisible()
  showRuns()
  await expect.element(screen.getByRole('button', { name: 'Stop', exact: true })).not.toBeInTheDocument()
  // The new run belongs to the same chat but has another task id, so the question asked about
  // 't-busy' must not come back for it.
  showRuns('next')
  await expect.element(screen.getByRole('button', { name: 'Stop run' })).toBeInTheDocument()
  expect(screen.getByRole('button', { name: 'Stop', exact: true }).query()).toBeNull()
})

it('renames a chat in its row: a press elsewhere saves, Escape and the same title don’t', async () => {
  const updateChatSession = vi.fn(async (..._request: unknown[]) => undefined)
  const { screen, onSelectSession } = await openList([session('a'), session('b')], { updateChatSession })
  // Opens the input through the row's context menu, types, ends the edit with `end` and waits
  // until the input is gone, so that the next rename starts from a plain row.
  const rename = async (typed: string, end: () => Promise<unknown>) => {
    row('a')!.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
    await screen.getByRole('menuitem', { name: 'Rename chat' }).click()
    await screen.getByRole('textbox').fill(typed)
    await end()
    await vi.waitFor(() => expect(screen.getByRole('textbox').query()).toBeNull())
  }
  const press = (key: string) => async () =>
    screen
      .getByRole('textbox')
      .element()
      .dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  await rename('Other', press('Escape'))
  // The spaces are trimmed before the comparison, so ' a ' equals the present title and nothing is
  // sent.
  await rename(' a ', press('Enter'))
  expect(updateChatSession).not.toHaveBeenCalled()
  // Only a pointerdown is sent, without a click, so it ends the edit but can't select chat 'b'.
  await rename(' New ', async () => row('b')!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true })))
  expect(updateChatSession.mock.calls).toEqual([['a', { title: 'New' }]])
  expect(onSelectSession).not.toHaveBeenCalled()
})

it('says why a title was refused, and shows it with the error', async () => {
  const updateChatSession = vi.fn(async (..._request: unknown[]) => undefined)
  // Only the first call is refused; later ones would resolve.
  updateChatSession.mockRejectedValueOnce(new Error('That title is taken'))
  const { wrapper } = await openChats({ sessions: [session('plan')], api: { updateChatSession } })
  const header = (
    <>
      <ChatSessionHeader session={session('plan')} agent={agent('fern')} />
      <Toaster />
    </>
  )
  const screen = await render(header, { wrapper })
  await screen.getByRole('button', { name: 'plan' }).click()
  await userEvent.keyboard('Plan B{Enter}')
  await expect.element(screen.getByText('That title is taken')).toBeVisible()
  await expect.element(screen.getByText('Plan B')).toBeVisible()
})

it('deletes archived chats only, and returns from the empty archive', async () => {
  const sessions = [session('a'), session('old', { status: 'archived' })]
  const deleteChatSession = vi.fn(async (_id: string) => undefined)
  const { screen } = await openList(sessions, { deleteChatSession })
  await screen.getByRole('button', { name: /Archived chats/ }).click()
  expect(row('a')).toBeNull()
  row('old')!.focus()
  // A locator searches anew at each use, so it can be created before the confirmation exists and
  // serve again after Escape has closed it.
  const confirm = screen.getByRole('button', { name: 'Delete', exact: true })
  await screen.getByRole('button', { name: 'Delete chat' }).click()
  await expect.element(confirm).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(confirm).not.toBeInTheDocument()
  await screen.getByRole('button', { name: 'Delete chat' }).click()
  await confirm.click()
  await vi.waitFor(() => expect(deleteChatSession.mock.calls).toEqual([['old']]))
})
