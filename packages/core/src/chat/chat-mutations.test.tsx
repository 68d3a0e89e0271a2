/*
 * Checks the chat's optimistic writes against a real query cache and a fake API. Each test runs a
 * hook through `runHook`, reads the cache while the request is under way or after it ends, and
 * compares it with the expected state. Every test starts from a fresh cache with three sessions,
 * all in the workspace that the hooks read from the global identity. Most cases let the server
 * refuse, because the rollback is the part that must not disturb neighbouring data.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../platform/workspace-identity.ts'
import type { ChatSession, PinnedChatAgent } from '../types/chat.ts'
import { createTestCache, runHook } from '../workspace/testing/hooks.tsx'
import {
  useMarkAllChatSessionsRead,
  usePinChatAgent,
  useRegenerateChatQuickActions,
  useSetChatSessionArchived,
  useSetChatSessionPinned,
  useUnpinChatAgent,
  useUpdateChatSession,
} from './chat-mutations.ts'
import { chatKeys } from './keys.ts'

let cache: QueryClient
const sessions = () => cache.getQueryData<ChatSession[]>(chatKeys.sessions('ws'))!
const find = (id: string) => sessions().find((session) => session.id === id)
/**
 * Being async, it returns a rejected promise instead of throwing while the request is being made.
 */
const refuse = async () => {
  throw new Error('away')
}

beforeEach(() => {
  cache = createTestCache()
  // The id must be the `ws` of the cache keys here, since the hooks build their keys from the
  // current workspace.
  setCurrentWorkspace('acme', 'ws')
  cache.setQueryData(
    chatKeys.sessions('ws'),
    ['a', 'b', 'c'].map((id, index) => ({
      id,
      agent_id: 'bot',
      title: id,
      has_unread: true,
      unread_count: index + 1,
      created_at: `2026-01-0${9 - index}`,
    })),
  )
})

describe('a write of one chat', () => {
  it('shows at once, and is taken back when refused', async () => {
    // Does nothing until the fake request is made, which replaces it with that request's
    // rejection. So the test decides when the rename fails.
    let fail = () => {}
    useFakeApi({
      updateChatSession: () => new Promise((_resolve, reject) => (fail = () => reject(new Error('away')))),
      setChatSessionPinned: async () => undefined,
    })
    const rename = await runHook(cache, useUpdateChatSession)
    const pin = await runHook(cache, useSetChatSessionPinned)
    await pin.current.mutateAsync({ sessionId: 'c', pinned: true })
    const renaming = rename.current.mutateAsync({ sessionId: 'c', title: 'New' })
    await vi.waitFor(() => expect(find('c')?.title).toBe('New'))
    fail()
    await expect(renaming).rejects.toThrow('away')
    // `c` is the oldest chat, so only its pin can put it first. Undoing the rename must leave that
    // pin in place.
    expect(sessions()[0]).toMatchObject({ id: 'c', title: 'c', pinned: true })
  })

  it('archives a chat as read, and brings its unread replies back when refused', async () => {
    // Collects what the cache holds at the moment the request is sent, which is after the
    // optimistic write.
    const seen: unknown[] = []
    useFakeApi({
      async setChatSessionArchived() {
        seen.push(find('b'))
        throw new Error('away')
      },
    })
    const archive = await runHook(cache, useSetChatSessionArchived)
    await expect(archive.current.mutateAsync({ sessionId: 'b', archived: true })).rejects.toThrow('away')
    expect(seen).toMatchObject([{ status: 'archived', unread_count: 0, has_unread: false }])
    expect(find('b')).toMatchObject({ unread_count: 2, has_unread: true })
    // The session had no status before, so the rollback must remove the field again.
    expect(find('b')?.status).toBeUndefined()
  })
})

it('marks all chats as read but the one that was refused', async () => {
  useFakeApi({ markChatSessionRead: async (id: string) => (id === 'b' ? refuse() : undefined) })
  const mark = await runHook(cache, useMarkAllChatSessionsRead)
  await expect(mark.current.mutateAsync(['a', 'b', 'c'])).rejects.toMatchObject({ failedIds: ['b'], attempted: 3 })
  // The counts were 1, 2 and 3. Only `b` gets its old value back.
  expect(sessions().map(({ unread_count }) => unread_count)).toEqual([0, 2, 0])
})

it('pins an agent once, behind the others', async () => {
  const pins = () => cache.getQueryData<PinnedChatAgent[]>(chatKeys.pinnedAgents('ws'))
  const pinChatAgent = vi.fn(async (_id: string) => undefined)
  useFakeApi({ pinChatAgent, unpinChatAgent: refuse })
  const pin = await runHook(cache, usePinChatAgent)
  // The repeated `x` is still sent to the server, but leaves the list as it is. There is no list
  // at first, so `x` gets position 1 and `y` position 2.
  for (const agent of ['x', 'y', 'x']) await pin.current.mutateAsync(agent)
  expect([pinChatAgent.mock.calls.length, pins()]).toEqual([
    3,
    [
      { agent_id: 'x', position: 1 },
      { agent_id: 'y', position: 2 },
    ],
  ])
  const unpin = await runHook(cache, useUnpinChatAgent)
  await expect(unpin.current.mutateAsync('x')).rejects.toThrow('away')
  expect(pins()).toHaveLength(2)
})

it('restores the marker of earlier suggestions when new ones are refused', async () => {
  const key = chatKeys.quickActionsPending('s')
  const earlier = { message_id: 'old', expires_at: 1 }
  cache.setQueryData(key, earlier)
  const seen: unknown[] = []
  useFakeApi({
    async regenerateChatQuickActions() {
      seen.push(cache.getQueryData(key))
      throw new Error('away')
    },
  })
  const regenerate = await runHook(cache, useRegenerateChatQuickActions)
  await expect(regenerate.current.mutateAsync({ sessionId: 's', messageId: 'new' })).rejects.toThrow('away')
  // `expires_at` is not compared, because it depends on the clock.
  expect(seen).toMatchObject([{ message_id: 'new', task_id: '' }])
  expect(cache.getQueryData(key)).toEqual(earlier)
})
