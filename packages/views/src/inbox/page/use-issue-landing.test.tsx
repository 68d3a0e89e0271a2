import { useInboxSelectionStore } from '@quorvel/core/inbox/inbox-selection-store.ts'
import type { InboxItem } from '@quorvel/core/types/inbox.ts'
import { expect, it } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { ScrollRestorationProvider } from '../../platform/scroll-restoration.tsx'
import { notice } from '../inbox.test-support.tsx'
import { useIssueLanding } from './use-issue-landing.ts'

const itemAt = (comment_id: string, read: boolean) => notice('a', 1, { issue_id: 'i', read, details: { comment_id } })

it('opens an issue at its first unread comment, even if the cached list lacks the notification of it', async () => {
  const { result, rerender } = await renderHook(
    (props?: { item: InboxItem; isFetching: boolean }) => useIssueLanding('i', props?.item, props?.isFetching ?? false),
    { initialProps: { item: itemAt('old', true), isFetching: true } },
  )
  expect(result.current.highlightCommentId).toBe('old')
  await rerender({ item: itemAt('new', false), isFetching: false })
  expect(result.current.highlightCommentId).toBe('new')
  // Once a notification is read, it names the latest comment. The page must not scroll there.
  await rerender({ item: itemAt('latest', true), isFetching: true })
  expect(result.current.highlightCommentId).toBe('new')
})

it('returns the same comment as last time when the reader goes back, so that their position is restored', async () => {
  const adapter = { get: () => undefined, getViewState: () => 'first unread' }
  const { result, rerender } = await renderHook(
    (props?: { item: InboxItem }) => useIssueLanding('i', props?.item, false),
    {
      initialProps: { item: itemAt('latest', true) },
      wrapper: ({ children }) => <ScrollRestorationProvider adapter={adapter}>{children}</ScrollRestorationProvider>,
    },
  )
  expect(result.current.highlightCommentId).toBe('first unread')
  useInboxSelectionStore.getState().requestLanding('i')
  await rerender({ item: itemAt('latest', true) })
  expect(result.current.highlightCommentId).toBe('latest')
})
