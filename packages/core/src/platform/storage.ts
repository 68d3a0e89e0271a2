import type { StorageAdapter } from '../types/client.ts'
import { getCurrentSlug } from './workspace-identity.ts'

const pageStorage = () => (typeof window === 'undefined' ? undefined : window.localStorage)

/** The page's local storage, shared by all windows. `setItem` throws if the storage is full. */
export const defaultStorage: StorageAdapter = {
  getItem: (key) => pageStorage()?.getItem(key) ?? null,
  setItem: (key, value) => pageStorage()?.setItem(key, value),
  removeItem: (key) => pageStorage()?.removeItem(key),
  keys: () => Object.keys(pageStorage() ?? {}),
}

type KeyedStorage = Omit<StorageAdapter, 'keys'>

/** The storage key of a value that each workspace has separately. */
export const workspaceKey = (key: string, slug: string): string => `${key}:${slug}`

/** Checks the format of the key, because a store that this page never loaded can have stored values too. */
export const isKeptForWorkspace = (key: string): boolean => /^quorvel(?:_\w+|:chat:\w+):/.test(key)

/** Stores each value separately for each workspace. Without a current workspace, nothing is read or written. */
export function createWorkspaceAwareStorage(adapter: KeyedStorage): KeyedStorage {
  const readFor = new Map<string, string | null>()

  const writableKey = (key: string): string | undefined => {
    const slug = getCurrentSlug()
    // After a switch, a store contains the previous workspace's values until it has read its own. These must not be
    // saved for the new one.
    const isForeign = readFor.has(key) && readFor.get(key) !== slug
    return slug === null || isForeign ? undefined : workspaceKey(key, slug)
  }
  return {
    getItem(key) {
      const slug = getCurrentSlug()
      readFor.set(key, slug)
      return slug === null ? null : adapter.getItem(workspaceKey(key, slug))
    },
    setItem(key, value) {
      const target = writableKey(key)
      if (target !== undefined) adapter.setItem(target, value)
    },
    removeItem(key) {
      const target = writableKey(key)
      if (target !== undefined) adapter.removeItem(target)
    },
  }
}

/** Moves a workspace's stored values when its slug changes. Another window may have done this already. */
export function moveWorkspaceStorage(storage: StorageAdapter, from: string, to: string): void {
  const ending = workspaceKey('', from)
  for (const key of storage.keys().filter((name) => name.endsWith(ending))) {
    const [value, target] = [storage.getItem(key), workspaceKey(key.slice(0, -ending.length), to)]
    storage.removeItem(key) // removed first, in case the storage is full
    if (value !== null && storage.getItem(target) === null) storage.setItem(target, value)
  }
}

/** Removes everything that is stored for a workspace after it was deleted or the user has lost access. */
export function clearWorkspaceStorage(storage: StorageAdapter, slug: string): void {
  for (const key of storage.keys()) if (key.endsWith(workspaceKey('', slug))) storage.removeItem(key)
}
