import type { QueryClient } from '@tanstack/react-query'
import { registeredDraftKeys, resetAllRegisteredDrafts } from '../drafts/draft-cleanup.ts'
import { abortAll } from '../drafts/upload-coordinator.ts'
import { clearWorkspaceStorage, defaultStorage, isKeptForWorkspace } from '../platform/storage.ts'
import { getLocalSearchIndex } from '../search/local-index.ts'
import type { StorageAdapter } from '../types/client.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from '../workspace/keys.ts'

/** Whose drafts and settings lie in storage. A sign-out removes it, a lost session leaves it. */
const OWNER_KEY = 'quorvel_data_owner'

export const readDataOwner = (storage: StorageAdapter): string | null => storage.getItem(OWNER_KEY)
export const forgetDataOwner = (storage: StorageAdapter): void => storage.removeItem(OWNER_KEY)

/** Leaves nothing of the previous user in this page or in storage. */
export function clearClientSessionData(queryClient: QueryClient, storage: StorageAdapter = defaultStorage): void {
  const workspaces = queryClient.getQueryData<Workspace[]>(workspaceKeys.list()) ?? []
  for (const { slug } of workspaces) clearWorkspaceStorage(storage, slug)
  clearStoredData(storage)
  forgetDataOwner(storage)
  queryClient.clear()
  void getLocalSearchIndex().wipe()
}

function clearStoredData(storage: StorageAdapter): void {
  // A store may write its emptied state back, so memory comes before storage.
  resetAllRegisteredDrafts()
  const { global } = registeredDraftKeys()
  // Not found by the workspaces, whose list nobody knows when a session is refused at the start.
  for (const key of storage.keys()) if (global.includes(key) || isKeptForWorkspace(key)) storage.removeItem(key)
}

/**
 * What happens to a person's data when the page finds itself signed out. After a lost session their unsent words stay until
 * they are back, or until somebody else signs in.
 */
export function leaveClientSessionData(queryClient: QueryClient, storage: StorageAdapter): void {
  if (storage.getItem(OWNER_KEY) === null) {
    clearClientSessionData(queryClient, storage)
    return
  }
  abortAll()
  queryClient.clear()
  // Unlike their words, the workspace's texts can be had again.
  void getLocalSearchIndex().wipe()
}

/** Hands the stored data to the user who signed in, unless it is somebody else's: then it goes first. */
export function claimClientSessionData(userId: string, storage: StorageAdapter): void {
  const owner = storage.getItem(OWNER_KEY)
  if (owner === userId) return
  if (owner !== null) clearStoredData(storage)
  try {
    storage.setItem(OWNER_KEY, userId)
  } catch {
    // Full. Without an owner the data goes with the session.
  }
}
