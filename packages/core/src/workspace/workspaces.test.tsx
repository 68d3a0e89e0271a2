/*
 * Tests the order of the workspace list, the addresses of public files, and the hooks and
 * functions that change workspaces. Each test gets a new cache that holds `pinned`, `old` and
 * `young` in display order, and those that send requests replace the API with a fake. Promises
 * that a test settles itself hold back the server's answer, so that the state before it can be
 * checked.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, vi } from 'vitest'
import { useFakeApi } from '../issues/testing/fake-api.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from './keys.ts'
import { resolvePublicFileUrlWithBase } from './public-file-url.ts'
import { createTestCache, runHook } from './testing/hooks.tsx'
import { updateWorkspace } from './update-workspace.ts'
import { sortWorkspaces } from './workspace-list.ts'
import { isWorkspaceDeletePending } from './workspace-loss.ts'
import { useDeleteWorkspace, useSetWorkspacePinned } from './workspace-mutations.ts'

/**
 * The slug differs from the id, so a test fails if code mixes up the two.
 */
const workspace = (id: string, created_at: string, pinned_at: string | null = null): Workspace => ({
  id,
  slug: `slug-${id}`,
  name: id,
  issue_prefix: 'QRV',
  created_at,
  pinned_at,
})
const [old, young] = [workspace('old', '2026-01-01'), workspace('young', '2026-02-02')]
const pinned = workspace('pinned', '2026-03-03', '2026-04-04')

let cache: QueryClient
/**
 * Reads the cache anew on each call, which lets `expect.poll` wait for a change.
 */
const shown = () => cache.getQueryData<Workspace[]>(workspaceKeys.list())?.map(({ id }) => id)
beforeEach(() => {
  cache = createTestCache()
  cache.setQueryData(workspaceKeys.list(), [pinned, old, young])
})

it('shows pinned workspaces first, the latest pin on top, and the others by age', () => {
  const later = workspace('later', '2026-01-05', '2026-05-05')
  // Has the same pin time as `pinned` but is older. The two compare as equal, and the stable sort
  // leaves them in input order, so `created_at` has no influence among pinned workspaces.
  const twin = { ...pinned, id: 'twin', created_at: '2020-01-01' }
  const order = sortWorkspaces([young, pinned, old, twin, later]).map(({ id }) => id)
  expect(order).toEqual(['later', 'pinned', 'twin', 'old', 'young'])
})

// A path is joined to the base without doubled slashes. An address that already has a scheme is
// returned unchanged.
it.each([
  ['/files/a.png', 'https://server//', 'https://server/files/a.png'],
  ['https://elsewhere/a.png', 'https://server', 'https://elsewhere/a.png'],
  ['emoji:🦊', 'https://server', 'emoji:🦊'],
  ['', 'https://server', null],
])('the address %s of a file at %s is %s', (raw, base, url) =>
  expect(resolvePublicFileUrlWithBase(raw, base)).toBe(url),
)

it('moves a pinned workspace at once, and back when the server refuses', async () => {
  const answer = Promise.withResolvers<{ pinned_at: string | null }>()
  useFakeApi({ setWorkspacePinned: () => answer.promise })
  const pin = await runHook(cache, useSetWorkspacePinned)
  const before = cache.getQueryData(workspaceKeys.list())
  pin.current.mutate({ workspaceId: 'young', pinned: true })
  // `young` is pinned with the current time, which must be later than the pin time of `pinned` for
  // this order.
  await expect.poll(shown).toEqual(['young', 'pinned', 'old'])
  answer.reject(new Error('refused'))
  await expect.poll(shown).toEqual(['pinned', 'old', 'young'])
  // Compares whole records, because the right order alone wouldn't prove that `pinned_at` was
  // restored.
  expect(cache.getQueryData(workspaceKeys.list())).toEqual(before)
})

it('deleting a workspace clears what was kept for it, and a refusal keeps everything', async () => {
  // Only the first call is refused. The second deletion below gets its own answer.
  const deleteWorkspace = vi.fn<(ws: string) => Promise<void>>().mockRejectedValueOnce(new Error('refused'))
  useFakeApi({ deleteWorkspace })
  localStorage.setItem('quorvel_view:slug-old', 'kept')
  const removal = await runHook(cache, useDeleteWorkspace)

  await expect(removal.current.mutateAsync('old')).rejects.toThrow('refused')
  expect([isWorkspaceDeletePending('old'), localStorage.getItem('quorvel_view:slug-old')]).toEqual([false, 'kept'])
  deleteWorkspace.mockResolvedValue(undefined)
  await removal.current.mutateAsync('old')
  // The pending mark outlasts a successful deletion, while the stored view, whose key ends in the
  // slug, is gone.
  expect([isWorkspaceDeletePending('old'), localStorage.getItem('quorvel_view:slug-old')]).toEqual([true, null])
})

it('sends changes of one workspace one after another, each based on what the server has saved by then', async () => {
  const first = Promise.withResolvers<void>()
  let stored: Workspace = { ...old, settings: { theirs: true } }
  const update = vi.fn<(ws: string, patch: Partial<Workspace>) => Promise<Workspace>>(async (_ws, patch) => {
    await first.promise
    return (stored = { ...stored, ...patch })
  })
  useFakeApi({ updateWorkspace: update, listWorkspaces: async () => [stored] })
  // Marks the list as outdated without refetching it. The cached `old` has no settings, so
  // `theirs` can only come from the fetch that the first change triggers.
  await cache.invalidateQueries({ queryKey: workspaceKeys.list(), refetchType: 'none' })
  const turnOn = (name: string) =>
    updateWorkspace(cache, 'old', (held) => ({ settings: { ...held?.settings, [name]: true } }))
  const writes = [turnOn('a'), updateWorkspace(cache, 'young', {}), turnOn('b')]
  // `young` doesn't wait for `old`. The second change to `old` is missing here, because the first
  // one is still held back by `first`.
  await expect.poll(() => update.mock.calls.map(([ws]) => ws)).toEqual(['young', 'old'])
  first.resolve()
  await Promise.all(writes)
  // `b` is added to the settings that already contain `a`. If both changes had started from the
  // same record, `a` would be lost.
  expect(update.mock.calls.at(-1)).toEqual(['old', { settings: { theirs: true, a: true, b: true } }])
})
