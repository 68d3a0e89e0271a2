/*
 * Checks how preferences become patches, how presets are recognized, and how two overlapping saves
 * behave when the first one fails. The last test runs the real hook against a fake API and a cache
 * filled before each test, and watches both the cached preferences and the requests.
 */
import type { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, it, vi } from 'vitest'
import { useFakeApi } from '../../issues/testing/fake-api.ts'
import { setCurrentWorkspace } from '../../platform/workspace-identity.ts'
import type { NotificationPreferenceResponse } from '../../types/inbox.ts'
import { workspaceKeys } from '../../workspace/keys.ts'
import { createTestCache, runHook } from '../../workspace/testing/hooks.tsx'
import { notificationPreferenceKeys } from '../keys.ts'
import { useUpdateNotificationPreferences } from './preference-mutations.ts'
import { deriveNotificationPreferencePatch } from './preference-patch.ts'
import {
  AUTO_ARCHIVE_PRESET_ORDER,
  AUTO_ARCHIVE_PRESETS,
  autoArchivePreferences,
  autoArchivePreset,
  type PreferenceMap,
} from './preference-table.ts'

// The rows cover a default that is spelled out (no difference), a removed key (sent as its
// default) and a key outside `PREFERENCE_KEYS` (dropped).
it.each([
  { previous: {}, next: { comments: 'all' }, patch: {} },
  { previous: { others_issues: 'all' }, next: {}, patch: { others_issues: 'key_updates' } },
  { previous: {}, next: { comments: 'muted', unheard_of: 'x' }, patch: { comments: 'muted' } },
])('sends $patch to get from $previous to $next', ({ previous, next, patch }) =>
  expect(deriveNotificationPreferencePatch(previous as PreferenceMap, next as PreferenceMap)).toEqual(patch),
)

it('knows a preset again by what it turns on', () => {
  for (const preset of AUTO_ARCHIVE_PRESET_ORDER)
    expect(autoArchivePreset(autoArchivePreferences(AUTO_ARCHIVE_PRESETS[preset]))).toBe(preset)
  // `auto_archive_completed` is on by default, so two actions are on here, and no preset has that
  // pair.
  expect(autoArchivePreset({ auto_archive_reacted: 'on' })).toBe('custom')
})

let cache: QueryClient
const shown = () =>
  cache.getQueryData<NotificationPreferenceResponse>(notificationPreferenceKeys.all('w1'))?.preferences
beforeEach(() => {
  setCurrentWorkspace('fen', 'w1')
  cache = createTestCache()
  cache.setQueryData(workspaceKeys.list(), [{ id: 'w1', slug: 'fen', name: 'Fen', issue_prefix: 'F' }])
  cache.setQueryData(notificationPreferenceKeys.all('w1'), { workspace_id: 'w1', preferences: {} })
})

it('sends changes in order, and lets a later one stand when an earlier one fails', async () => {
  // Stays pending until the test rejects it, so that the second change is made while the first
  // request still runs.
  const first = Promise.withResolvers<NotificationPreferenceResponse>()
  const update = vi
    .fn<(patch: PreferenceMap, slug?: string | null) => Promise<unknown>>()
    .mockReturnValueOnce(first.promise)
    .mockResolvedValue({ workspace_id: 'w1', preferences: {} })
  useFakeApi({ updateNotificationPreferences: update })
  const hook = await runHook(cache, useUpdateNotificationPreferences)
  const onError = vi.fn<(error: Error, preferences: PreferenceMap) => void>()

  hook.current.mutate({ comments: 'muted', mentions: 'muted' }, { onError })
  await expect.poll(shown).toEqual({ comments: 'muted', mentions: 'muted' })
  // Waits for the hook to render again, because it derives the next patch from the preferences
  // read while rendering. From the old empty map, the next call would send `mentions: 'muted'` and
  // leave out `comments`, which equals its default.
  await expect.poll(() => hook.current.variables).toEqual({ comments: 'muted', mentions: 'muted' })
  hook.current.mutate({ comments: 'all', mentions: 'muted' })
  await expect.poll(shown).toEqual({ comments: 'all', mentions: 'muted' })
  // The second change is already in the cache, but its request waits, since both mutations have
  // the same scope.
  expect(update).toHaveBeenCalledTimes(1)

  first.reject(new Error('refused'))
  await expect
    .poll(() => update.mock.calls)
    .toEqual([
      [{ comments: 'muted', mentions: 'muted' }, 'fen'],
      [{ comments: 'all' }, 'fen'],
    ])
  // The rollback finds `comments` at 'all' instead of the failed 'muted' and leaves it. `mentions`
  // still has the failed value, so it returns to its earlier one, the default 'all'.
  expect(shown()).toEqual({ comments: 'all', mentions: 'all' })
})
