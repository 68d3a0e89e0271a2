/*
 * Follows `useWorkspaceList` through a failed first load, a second try and its success, using a
 * fake API and a cache of its own.
 */
import { useFakeApi } from '@quorvel/core/issues/testing/fake-api.ts'
import type { Workspace } from '@quorvel/core/types/workspace.ts'
import { createTestCache, runHook } from '@quorvel/core/workspace/testing/hooks.tsx'
import { expect, it, vi } from 'vitest'
import { useWorkspaceList } from './use-workspace-list.ts'

const workspace = (id: string, fields: Partial<Workspace> = {}): Workspace => ({
  id,
  slug: id,
  name: id,
  issue_prefix: 'QRV',
  created_at: '2026-01-01',
  ...fields,
})

it('says that the list is unavailable until it is there, also while it is tried again', async () => {
  const answer = Promise.withResolvers<Workspace[]>()
  // The first call fails. Later calls wait for `answer`, so the test decides how long the second
  // try lasts and can look at the state in between.
  const listWorkspaces = vi.fn(() => answer.promise).mockRejectedValueOnce(new Error('no server'))
  useFakeApi({ listWorkspaces })
  const list = await runHook(createTestCache(), () => useWorkspaceList())
  const shown = () => {
    const { ready, unavailable, isFetching, workspaces } = list.current
    return { ready, unavailable, isFetching, ids: workspaces.map(({ id }) => id) }
  }
  await expect.poll(shown).toEqual({ ready: false, unavailable: true, isFetching: false, ids: [] })
  // Not awaited, because it can't finish before `answer` is resolved below.
  void list.current.refetch()
  await expect.poll(shown).toEqual({ ready: false, unavailable: true, isFetching: true, ids: [] })
  // The pinned workspace is sent second and expected first, so the order is checked too.
  answer.resolve([workspace('old'), workspace('pinned', { pinned_at: '2026-02-02' })])
  await expect.poll(shown).toEqual({ ready: true, unavailable: false, isFetching: false, ids: ['pinned', 'old'] })
})
