import { useMutation, useQueryClient, type MutateOptions, type QueryClient, type QueryKey } from '@tanstack/react-query'
import { api } from '../../api/client.ts'
import { beginEntryWrite } from '../../cache/entry-write.ts'
import { inRefreshBatch, interruptFetches, refresh, writeEntry } from '../../cache/entries.ts'
import { issueKeys } from '../../issues/keys.ts'
import { useWorkspaceId } from '../../platform/workspace-identity.ts'
import type { NotificationPreferenceResponse } from '../../types/inbox.ts'
import { useCurrentWorkspace } from '../../workspace/current-workspace.ts'
import { notificationPreferenceKeys } from '../keys.ts'
import { deriveNotificationPreferencePatch, rollbackNotificationPreferencePatch } from './preference-patch.ts'
import type { PreferenceMap } from './preference-table.ts'

/** Includes the workspace, because the window may show another one by the time the request is sent. */
interface PreferenceWrite {
  preferences: PreferenceMap
  patch: PreferenceMap
  ws: string
  slug: string | undefined
}

type Options<Variables> = MutateOptions<NotificationPreferenceResponse, Error, Variables>

/**
 * Adapts the options of a mutation. The caller's callbacks receive the preferences that it passed, instead of the
 * internal variables.
 */
function mapMutationOptions(
  preferences: PreferenceMap,
  options: Options<PreferenceMap> | undefined,
): Options<PreferenceWrite> | undefined {
  if (!options) return undefined
  const { onSuccess, onError, onSettled } = options
  return {
    onSuccess: onSuccess && ((answer, _write, ...rest) => onSuccess(answer, preferences, ...rest)),
    onError: onError && ((error, _write, ...rest) => onError(error, preferences, ...rest)),
    onSettled: onSettled && ((answer, error, _write, ...rest) => onSettled(answer, error, preferences, ...rest)),
  }
}

const held = (cache: QueryClient, ws: string): PreferenceMap =>
  cache.getQueryData<NotificationPreferenceResponse>(notificationPreferenceKeys.all(ws))?.preferences ?? {}

const write = (cache: QueryClient, ws: string, change: (preferences: PreferenceMap) => PreferenceMap) =>
  writeEntry<NotificationPreferenceResponse>(cache, notificationPreferenceKeys.all(ws), (record) => ({
    workspace_id: ws,
    auto_archive_prompt: false,
    ...record,
    preferences: change(record?.preferences ?? {}),
  }))

/**
 * Saves the current workspace's preferences. Pass all preferences as they should be after the change: only the
 * differences are sent. Changes are optimistic, and their requests run one after another.
 */
export function useUpdateNotificationPreferences() {
  const cache = useQueryClient()
  const ws = useWorkspaceId()
  const slug = useCurrentWorkspace()?.slug
  // Read while rendering, like the preferences that the caller changes. So two changes in one event each send only their
  // own key.
  const shown = held(cache, ws)

  const mutationKey = notificationPreferenceKeys.all(ws)
  const mutation = useMutation({
    mutationKey,
    scope: { id: `notification-preferences:${ws}` },
    mutationFn: (change: PreferenceWrite) => api.updateNotificationPreferences(change.patch, change.slug),
    onMutate(change) {
      interruptFetches(cache, [notificationPreferenceKeys.all(change.ws)]) // `onSettled` refetches them.
      const previous = held(cache, change.ws)
      write(cache, change.ws, (preferences) => ({ ...preferences, ...change.patch }))
      return previous
    },
    onError: (_error, change, previous = {}) =>
      write(cache, change.ws, (current) => rollbackNotificationPreferencePatch(current, change.patch, previous)),
    onSettled(_answer, _error, change) {
      const key = notificationPreferenceKeys.all(change.ws)
      // A refetch between two changes would temporarily revert the later one.
      if (cache.isMutating({ mutationKey: key }) > 1) return
      refreshAfterWrite(cache, key)
    },
  })

  const begin = (preferences: PreferenceMap): PreferenceWrite => ({
    preferences,
    patch: deriveNotificationPreferencePatch(shown, preferences),
    ws,
    slug,
  })
  return {
    ...mutation,
    variables: mutation.variables?.preferences,
    mutate: (preferences: PreferenceMap, options?: Options<PreferenceMap>) =>
      mutation.mutate(begin(preferences), mapMutationOptions(preferences, options)),
    mutateAsync: (preferences: PreferenceMap, options?: Options<PreferenceMap>) =>
      mutation.mutateAsync(begin(preferences), mapMutationOptions(preferences, options)),
  }
}

/**
 * Saves which of the user's own actions should archive a notification. Applies to all workspaces where this hasn't been
 * answered yet.
 */
export function useResolveAutoArchivePrompt() {
  const cache = useQueryClient()
  const key = notificationPreferenceKeys.all(useWorkspaceId())
  return useMutation({
    mutationFn: (preferences: PreferenceMap) => api.resolveAutoArchivePrompt(preferences),
    onMutate: (preferences) =>
      beginEntryWrite<NotificationPreferenceResponse>(
        cache,
        key,
        (record) =>
          record && {
            ...record,
            auto_archive_prompt: false,
            preferences: { ...record.preferences, ...preferences },
          },
      ),
    onError: (_error, _preferences, change) => change?.undo(),
    onSettled(_answer, _error, _preferences, change) {
      change?.end()
      refreshAfterWrite(cache, notificationPreferenceKeys.root())
    },
  })
}

/** The preferences also decide which issues the server subscribes the user to. */
const refreshAfterWrite = (cache: QueryClient, preferences: QueryKey) =>
  inRefreshBatch(
    cache,
    () => {
      refresh(cache, preferences)
      refresh(cache, issueKeys.subscribersAll())
    },
    { atOnce: true },
  )
