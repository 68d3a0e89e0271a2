/*
 * Tests chats in the browser: managing the list, the queue of waiting messages, suggestions,
 * wakeups and pinned agents. Locators for a row and for the composer are shared by the groups, and
 * `send` types into whichever chat is open. Some steps prepare their situation through the
 * server's API, or with words such as "practice:long" in a message.
 */
import { describe } from 'vitest'
import type { ChatSession, ChatWakeup } from '@quorvel/core/types/chat.ts'
import { callServer } from '../support/call-server.ts'
import {
  button,
  choose,
  dialog,
  gone,
  key,
  main,
  open,
  page,
  pick,
  press,
  pressOn,
  says,
  server,
  shown,
  startAt,
  step,
  type,
} from '../support/steps.ts'

/**
 * Matches by contained text, so a title has to be distinctive enough to select one row.
 */
const row = (title: string) => page.locator('[data-chat-thread-row]').filter({ hasText: title })
const composer = () => page.locator('[data-qv=chat-composer]')
const send = async (text: string) => {
  await composer().getByRole('textbox').click()
  await type(text)
  await key('Control+Enter')
}

describe('the list of chats', () => {
  startAt('chat')

  step('pins a chat', 'PUT /api/chat/sessions/:id/pinned', async () => {
    await pressOn(row('Pixel 4a test run'), 'Pin chat')
    await shown(row('Pixel 4a test run').getByRole('img', { name: 'Pinned' }))
  })
  step('renames a chat', 'PATCH /api/chat/sessions/:id', async () => {
    await row('Index for the dispatch queue').click()
    await press('Index for the dispatch queue', main())
    // Selects the whole old title, so that typing replaces it instead of adding to it.
    await key('Control+a')
    await type('The new index')
    await key('Enter')
    await shown(row('The new index'))
  })
  step('archives a chat', 'PUT /api/chat/sessions/:id/archived', async () => {
    await pressOn(row('Words in the price list'), 'Archive chat')
    await gone(row('Words in the price list'))
  })
  // Needs the chat that the previous step archived. The deletion is confirmed inside the row
  // itself, and the last press on "Archived chats" folds the list up again.
  step('deletes the archived chat', 'DELETE /api/chat/sessions/:id', async () => {
    await press(/^Archived chats/)
    await pressOn(row('Words in the price list'), 'Delete chat')
    await press('Delete', row('Words in the price list'))
    await gone(row('Words in the price list'))
    await press(/^Archived chats/)
  })
})

describe('a chat', () => {
  startAt('chat')

  step('removes all waiting messages', 'DELETE /api/chat/sessions/:id/queued-tasks', async () => {
    const queue = page.getByRole('region', { name: /follow-up/ })
    // This agent doesn't read messages while it works, so they wait in the queue.
    await row('Pixel 4a test run').click()
    await send('practice:long Try every phone')
    // Waits until the agent is at work. A message sent earlier could start a run of its own
    // instead of joining the queue.
    await shown(button('Stop', composer()))
    for (const text of ['Second', 'Third']) {
      await send(text)
      // Each message must be visible in the queue before the next is typed, which keeps "Second"
      // ahead of "Third".
      await shown(queue.getByText(text))
    }
    await press('More actions', queue)
    await choose('Remove all follow-ups')
    await gone(queue)
  })
  step('asks for other suggestions', 'POST /api/chat/sessions/:id/messages/:messageId/quick-actions', async () => {
    await press('New chat')
    await pick(/Atlas/)
    await send('What is new about the sync?')
    const suggestions = page.getByRole('group', { name: 'Suggested follow-ups' }).getByRole('button', { name: /^More/ })
    await shown(suggestions)
    // Remembers the second suggestion before asking for others. If the order was A, B, the step
    // waits until B stands first, which tells new suggestions from those already shown.
    const [, second] = await suggestions.allTextContents()
    await press('Suggest others')
    await shown(suggestions.first().filter({ hasText: second! })) // the practice server changes their order
  })
  step('lets a stopped report be written again', 'POST /api/chat/sessions/:id/wakeups/:wakeupId/retry', async () => {
    await row('Cost of moving').click()
    // The agent has promised to return in two days. Now it returns at once.
    const chats = await callServer<ChatSession[]>(server, 'GET /api/chat/sessions')
    // The id is looked up because the list on the page offers only titles. Both calls after this
    // use the same path, the second with the wakeup's id added.
    const path = `/api/chat/sessions/${chats.find(({ title }) => title.startsWith('Cost of moving'))!.id}/wakeups`
    const [wakeup] = await callServer<ChatWakeup[]>(server, `GET ${path}`)
    // Moves the wakeup to one second from now, so that the report begins during the test and can
    // be stopped. "Try again" is offered for the report that was stopped.
    await callServer(server, `PATCH ${path}/${wakeup!.id}`, { at: new Date(Date.now() + 1000).toISOString() })
    await press('Stop', composer())
    await press('Wakeups', main())
    await press('Try again', dialog())
    await says(/Report (queued|is being written)/)
  })
})

describe('pinned agents', () => {
  const pinned = () => page.getByRole('group', { name: 'Pinned agents' })
  // Runs a command from the palette on the page of Atlas. The heading is awaited first, because
  // the command concerns the agent whose page is open.
  const command = async (name: string) => {
    await open('agents')
    await main().getByText('Atlas', { exact: true }).first().click()
    await shown(main().getByRole('heading', { name: /^Atlas/ }))
    await key('Control+k')
    await type(name)
    await pick(name)
  }
  step('pins an agent', 'PUT /api/chat/pinned-agents/:agentId', async () => {
    await command('Pin in chat')
    await open('chat')
    await shown(pinned())
  })
  step('unpins the agent', 'DELETE /api/chat/pinned-agents/:agentId', async () => {
    await command('Unpin from chat')
    await open('chat')
    // Waits for the chat page to be there. Without this, `gone` would succeed at once on a page
    // that has not drawn the group yet.
    await shown(button('New chat'))
    await gone(pinned())
  })
})
