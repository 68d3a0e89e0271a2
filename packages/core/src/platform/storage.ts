import type { StorageAdapter } from '../types/client.ts'
import { getCurrentSlug } from './workspace-identity.ts'

const pageStorage = () => (typeof window === 'undefined' ? undefined : window.localStorage)

/** The page's local storage, shared by all windows. A write that it refuses, for lack of room, throws. */
export const defaultStorage: StorageAdapter = {
  getItem: (key) => pageStorage()?.getItem(key) ?? null,
  setItem: (key, value) => pageStorage()?.setItem(key, value),
  removeItem: (key) => pageStorage()?.removeItem(key),
  keys: () => Object.keys(pageStorage() ?? {}),
}

type KeyedStorage = Omit<StorageAdapter, 'keys'>

/** Where a value kept for each workspace lies. */
export const workspaceKey = (key: string, slug: string): string => `${key}:${slug}`

/** Told by the key alone: a store that this page never opened has values in storage all the same. */
export const isKeptForWorkspace = (key: string): boolean => /^quorvel(?:_\w+|:chat:\w+):/.test(key)

/** Keeps each value for the current workspace. Without one nothing is read and nothing is written. */
export function createWorkspaceAwareStorage(adapter: KeyedStorage): KeyedStorage {
  const readFor = new Map<string, string | null>()

  const writableKey = (key: string): string | undefined => {
    const slug = getCurrentSlug()
    // After a switch a store holds the previous workspace's values until it has read its own, and they must not land here.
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

/** Keeps what is stored for a workspace when its slug changes. Another window may have done so already. */
export function moveWorkspaceStorage(storage: StorageAdapter, from: string, to: string): void {
  const ending = workspaceKey('', from)
  for (const key of storage.keys().filter((name) => name.endsWith(ending))) {
    const [value, target] = [storage.getItem(key), workspaceKey(key.slice(0, -ending.length), to)]
    storage.removeItem(key) // first, since the storage may be full
    if (value !== null && storage.getItem(target) === null) storage.setItem(target, value)
  }
}

/** Removes all that is kept for one workspace, once it is deleted or can't be reached any more. */
export function clearWorkspaceStorage(storage: StorageAdapter, slug: string): void {
  for (const key of storage.keys()) if (key.endsWith(workspaceKey('', slug))) storage.removeItem(key)
}
