import { workspaceKey } from '../platform/storage.ts'
import type { StorageAdapter } from '../types/client.ts'
import { abortAll } from './upload-coordinator.ts'

interface DraftStoreEntry {
  storageKey: string
  /** Kept for each workspace, under the key with the workspace's slug. */
  workspaceScoped: boolean
  /** Empties what the store holds in memory. */
  resetInMemory: () => void
}

const entries = new Map<string, DraftStoreEntry>()

/** Every store of unsent text registers here when it is created, so that nobody finds another person's drafts. */
export function registerDraftCleanup(entry: DraftStoreEntry): void {
  entries.set(entry.storageKey, entry)
}

/** Removes the stored drafts of one workspace, and those that belong to none. */
export function clearRegisteredWorkspaceDrafts(storage: Pick<StorageAdapter, 'removeItem'>, slug: string): void {
  for (const { storageKey, workspaceScoped } of entries.values())
    storage.removeItem(workspaceScoped ? workspaceKey(storageKey, slug) : storageKey)
}

export function resetAllRegisteredDrafts(): void {
  // First, or a file that lands now would enter the next person's draft.
  abortAll()
  for (const { resetInMemory } of entries.values()) resetInMemory()
}

export function registeredDraftKeys(): { workspaceScoped: string[]; global: string[] } {
  const keysOf = (scoped: boolean) =>
    [...entries.values()].flatMap(({ storageKey, workspaceScoped }) => (workspaceScoped === scoped ? [storageKey] : []))
  return { workspaceScoped: keysOf(true), global: keysOf(false) }
}
