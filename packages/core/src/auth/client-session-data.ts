import type { QueryClient } from '@tanstack/react-query'
import type { DesktopGlobals } from '../desktop/bridge.ts'
import { registeredDraftKeys, resetAllRegisteredDrafts } from '../drafts/draft-cleanup.ts'
import { abortAll } from '../drafts/upload-coordinator.ts'
// Importing these stores registers their stored data for deletion at sign-out. No other import makes sure of that.
import '../drafts/feedback-draft-store.ts'
import '../inbox/filters/inbox-filter-store.ts'
import { clearWorkspaceStorage, defaultStorage, isKeptForWorkspace } from '../platform/storage.ts'
import { getLocalSearchIndex } from '../search/local-index.ts'
import type { StorageAdapter } from '../types/client.ts'
import type { Workspace } from '../types/workspace.ts'
import { workspaceKeys } from '../workspace/keys.ts'

/** The id of the user whose drafts and settings are in storage. A sign-out deletes it, an expired session keeps it. */
const OWNER_KEY = 'quorvel_data_owner'

export const readDataOwner = (storage: StorageAdapter): string | null => storage.getItem(OWNER_KEY)
export const forgetDataOwner = (storage: StorageAdapter): void => storage.removeItem(OWNER_KEY)

/** Deletes all data of the previous user from this page and from storage. */
export function clearClientSessionData(queryClient: QueryClient, storage: StorageAdapter = defaultStorage): void {
  const workspaces = queryClient.getQueryData<Workspace[]>(workspaceKeys.list()) ?? []
  for (const { slug } of workspaces) clearWorkspaceStorage(storage, slug)
  clearStoredData(storage)
  forgetDataOwner(storage)
  queryClient.clear()
  void getLocalSearchIndex().wipe()
}

function clearStoredData(storage: StorageAdapter): void {
  // Memory is cleared before storage, because a store may write its emptied state back.
  resetAllRegisteredDrafts()
  // The recordings of dictations are files of the main process.
  void (globalThis as DesktopGlobals).desktopAPI?.voice?.history.clear()
  const { global } = registeredDraftKeys()
  // Searches all keys instead of going through the workspaces, because their list is unknown if the session is rejected
  // at the start.
  for (const key of storage.keys()) if (global.includes(key) || isKeptForWorkspace(key)) storage.removeItem(key)
}

/**
 * Handles a person's data after the page was signed out. After an expired session, their unsent texts are kept until
 * they sign in again or somebody else does.
 */
export function leaveClientSessionData(queryClient: QueryClient, storage: StorageAdapter): void {
  if (storage.getItem(OWNER_KEY) === null) {
    clearClientSessionData(queryClient, storage)
    return
  }
  abortAll()
  queryClient.clear()
  // The search index can be downloaded again, unlike unsent texts.
  void getLocalSearchIndex().wipe()
}

/** Assigns the stored data to the user who has signed in. Data of another user is deleted first. */
export function claimClientSessionData(userId: string, storage: StorageAdapter): void {
  const owner = storage.getItem(OWNER_KEY)
  if (owner === userId) return
  if (owner !== null) clearStoredData(storage)
  try {
    storage.setItem(OWNER_KEY, userId)
  } catch {
    // The storage is full. Data without an owner is deleted when the session ends.
  }
}
