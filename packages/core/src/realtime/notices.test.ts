/*
 * Runs the functions that turn inbox events and agents' replies into desktop notifications, and
 * checks what reaches the stubbed `desktopAPI`. The API has two workspaces and an answer about
 * muted notifications that each test can replace. Each test starts with an empty query cache,
 * because a preference remembered from an earlier test could decide whether a notification is
 * shown.
 */
import { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { setApiInstance, type ApiClient } from '../api/client.ts'
import { inboxKeys } from '../inbox/keys.ts'
import type { InboxItem } from '../types/inbox.ts'
import { createChatReplyNotifier, handleInboxNew } from './inbox-events.ts'

const workspaces = [
  { id: 'w1', slug: 'acme' },
  { id: 'w2', slug: 'beta' },
]
const shown = vi.fn<(notification: object) => void>()
const preferences = vi.fn<(slug: string) => Promise<object>>()
let hasFocus: boolean
let cache: QueryClient

beforeEach(() => {
  vi.clearAllMocks()
  hasFocus = false
  // Clearing the mocks forgets their calls but not necessarily their implementations, so the
  // default answer is set again after a test that changed it.
  preferences.mockResolvedValue({ preferences: {} })
  vi.stubGlobal('document', { hasFocus: () => hasFocus })
  vi.stubGlobal('desktopAPI', { showNotification: shown })
  setApiInstance({
    listWorkspaces: async () => workspaces,
    getNotificationPreferences: preferences,
  } as unknown as ApiClient)
  // Without retries, the rejected request for preferences fails at once, and the test doesn't wait
  // through repeated attempts.
  cache = new QueryClient({ defaultOptions: { queries: { retry: false } } })
})
afterEach(() => vi.unstubAllGlobals())

describe('a new notification', () => {
  const item = {
    id: 'n',
    workspace_id: 'w2',
    type: 'mention',
    issue_id: 'i',
    title: 'Hello',
    body: '**Read** this',
  } as InboxItem

  it('is shown for its own workspace, whichever is on screen', async () => {
    // Both lists must exist, because a query that was never cached has no state and
    // `isInvalidated` would be undefined instead of false.
    for (const ws of ['w1', 'w2']) cache.setQueryData(inboxKeys.list(ws), [])
    await handleInboxNew(cache, item)
    // The event contains only the id w2. The slug beta is found through the list of workspaces.
    expect(preferences).toHaveBeenCalledWith('beta')
    expect(shown).toHaveBeenCalledWith({ slug: 'beta', itemId: 'n', issueKey: 'i', title: 'Hello', body: 'Read this' })
    expect(['w1', 'w2'].map((ws) => cache.getQueryState(inboxKeys.list(ws))?.isInvalidated)).toEqual([false, true])
  })

  // Each case names only its differences from `item`. The two mute settings are independent: muted
  // chat replies don't hold back an inbox notification. If the preferences or the workspace can't
  // be determined, the notification is shown rather than lost.
  it.each([
    { when: 'an agent has only begun', change: { type: 'status_changed', details: { to: 'in_progress' } }, times: 0 },
    { when: 'somebody is looking', focus: true, times: 0 },
    { when: 'they are muted', answer: async () => ({ preferences: { system_notifications: 'muted' } }), times: 0 },
    { when: 'only chats are muted', answer: async () => ({ preferences: { chat_replies: 'muted' } }), times: 1 },
    { when: 'nobody can say whether they are muted', answer: () => Promise.reject(new Error('down')), times: 1 },
    { when: 'its workspace is unknown', change: { workspace_id: 'gone' }, times: 1 },
  ])('$when: shown $times times', async ({ change = {}, focus = false, answer, times }) => {
    hasFocus = focus
    if (answer) preferences.mockImplementation(answer)
    await handleInboxNew(cache, { ...item, ...change })
    expect(shown).toHaveBeenCalledTimes(times)
  })
})

it('is not shown after notifications were switched off in another window', async () => {
  const item = { id: 'n', workspace_id: 'w1', issue_id: 'i', title: 'Hello' } as InboxItem
  await handleInboxNew(cache, item)
  expect(shown).toHaveBeenCalledOnce()
  preferences.mockResolvedValue({ preferences: { system_notifications: 'muted' } })
  // Makes the cached preferences a minute old, so that the second call asks again. Without fake
  // timers, this changes only the date, and real timeouts continue to run.
  vi.setSystemTime(Date.now() + 60_000)
  await handleInboxNew(cache, item)
  // The count includes the first notification, so one call in total means that the second was held
  // back.
  expect(shown).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

it('cuts long texts, because the main process would ignore the notification', async () => {
  const item = {
    id: 'n',
    workspace_id: 'w1',
    issue_id: 'i',
    title: 't'.repeat(600),
    body: 'b'.repeat(3000),
  } as InboxItem
  await handleInboxNew(cache, item)
  // The title is cut from 600 to 512 characters and the body from 3000 to 2000.
  expect(shown).toHaveBeenCalledWith(expect.objectContaining({ title: 't'.repeat(512), body: 'b'.repeat(2000) }))
})

describe("an agent's reply", () => {
  const reply = { workspace_id: 'w1', chat_session_id: 's', message_id: 'm', title: 'Agent', body: 'Done' }
  let userId: string | undefined
  beforeEach(() => (userId = 'ann'))

  it('is told once', async () => {
    const notify = createChatReplyNotifier(cache, () => userId)
    // The first two calls overlap, so the second arrives while the first still waits for its
    // answers. The third comes after both have finished. All have the message id m.
    await Promise.all([notify(reply), notify(reply)])
    await notify(reply)
    expect(shown.mock.calls).toEqual([
      [{ slug: 'acme', itemId: 'chat:m', chatSessionId: 's', title: 'Agent', body: 'Done' }],
    ])
  })

  it.each([
    { when: 'chats are muted', muted: true },
    { when: 'its workspace is unknown', workspace_id: 'gone' },
    { when: 'the user signs out meanwhile', leaves: true },
  ])('is not told when $when', async ({ muted, leaves, workspace_id = 'w1' }) => {
    if (muted) preferences.mockResolvedValue({ preferences: { chat_replies: 'muted' } })
    const told = createChatReplyNotifier(cache, () => userId)({ ...reply, workspace_id })
    // The notifier has already started and is waiting here. It gets a function instead of an id,
    // so it can notice that the user has left before it shows anything.
    if (leaves) userId = undefined
    await told
    expect(shown).not.toHaveBeenCalled()
  })
})
