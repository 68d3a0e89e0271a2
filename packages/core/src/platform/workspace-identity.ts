import { useSyncExternalStore } from 'react'

/** The workspace that this window shows. There is one for the page, which code outside of React can read too. */
let current: { slug: string | null; id: string | null } = { slug: null, id: null }

export const getCurrentSlug = (): string | null => current.slug
export const getCurrentWsId = (): string | null => current.id

const slugListeners = new Set<(slug: string | null) => void>()
const rehydrations = new Set<() => unknown>()
let isAnnounced = false

export function subscribeToCurrentSlug(listener: (slug: string | null) => void): () => void {
  slugListeners.add(listener)
  return () => void slugListeners.delete(listener)
}

/**
 * Registers a function that reloads a store's values after each switch of workspace. `createWorkspaceStore` does this
 * automatically.
 */
export function registerForWorkspaceRehydration(rehydrate: () => unknown): void {
  rehydrations.add(rehydrate)
}

export function setCurrentWorkspace(slug: string | null, id: string | null): void {
  const isNew = slug !== current.slug
  current = { slug, id }
  if (!isNew || isAnnounced) return
  isAnnounced = true
  // Deferred, because the caller may be rendering, when other stores must not change. Several switches in one task
  // notify the stores only once.
  queueMicrotask(() => {
    isAnnounced = false
    for (const rehydrate of rehydrations) runIsolated(rehydrate)
    for (const listener of slugListeners) runIsolated(() => listener(current.slug))
  })
}

/** If one store throws, the others must still be updated. The error is rethrown later. */
function runIsolated(work: () => unknown): void {
  try {
    work()
  } catch (error) {
    queueMicrotask(() => {
      throw error
    })
  }
}

/** The current workspace's id. Empty without one, which disables queries. */
export function useWorkspaceId(): string {
  return useSyncExternalStore(subscribeToCurrentSlug, () => current.id ?? '')
}
