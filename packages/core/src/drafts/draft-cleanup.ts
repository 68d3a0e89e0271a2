import { recordOf } from '../lib/is-record.ts'
import { jsonStorage } from '../platform/json-storage.ts'
import { defaultStorage, workspaceKey } from '../platform/storage.ts'
import type { StorageAdapter } from '../types/client.ts'
import { abortAll } from './upload-coordinator.ts'

interface DraftStoreEntry {
  storageKey: string
  /** Whether each workspace has its own drafts, stored under a key with the workspace's slug. */
  workspaceScoped: boolean
  /** Resets the store's state without touching the storage. */
  resetInMemory: () => void
  /** Whether the store's state contains something that the person has written. */
  hasText?: () => boolean
}

const entries = new Map<string, DraftStoreEntry>()

/**
 * Every draft store registers here when it is created, so that signing out removes its drafts before the next person
 * signs in.
 */
export function registerDraftCleanup(entry: DraftStoreEntry): void {
  entries.set(entry.storageKey, entry)
}

/** Removes the stored drafts of one workspace, and those that aren't scoped to a workspace. */
export function clearRegisteredWorkspaceDrafts(storage: Pick<StorageAdapter, 'removeItem'>, slug: string): void {
  for (const { storageKey, workspaceScoped } of entries.values())
    storage.removeItem(workspaceScoped ? workspaceKey(storageKey, slug) : storageKey)
}

/**
 * Whether signing out would delete unsent text, in any workspace. Stored drafts are marked with `hasText`, because most
 * draft stores are loaded only with their pages.
 */
export function hasUnsentText(): boolean {
  const storage = jsonStorage(defaultStorage)
  return (
    [...entries.values()].some(({ hasText }) => hasText?.()) ||
    defaultStorage.keys().some((key) => recordOf(storage.getItem(key))['hasText'] === true)
  )
}

export function resetAllRegisteredDrafts(): void {
  // Must come first: an upload that finishes later would be added to the next person's draft.
  abortAll()
  for (const { resetInMemory } of entries.values()) resetInMemory()
}

export function registeredDraftKeys(): { workspaceScoped: string[]; global: string[] } {
  const keysOf = (scoped: boolean) =>
    [...entries.values()].flatMap(({ storageKey, workspaceScoped }) => (workspaceScoped === scoped ? [storageKey] : []))
  return { workspaceScoped: keysOf(true), global: keysOf(false) }
}
