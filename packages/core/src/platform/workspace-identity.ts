import { useSyncExternalStore } from 'react'

/** The workspace that this window shows. One for the page; code outside screens reads it here too. */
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

/** Has a store that is kept for each workspace read its values again after each switch. `createWorkspaceStore` does it by itself. */
export function registerForWorkspaceRehydration(rehydrate: () => unknown): void {
  rehydrations.add(rehydrate)
}

export function setCurrentWorkspace(slug: string | null, id: string | null): void {
  const isNew = slug !== current.slug
  current = { slug, id }
  if (!isNew || isAnnounced) return
  isAnnounced = true
  // The caller may be rendering, when other stores must not change. Several switches in one task are told once.
  queueMicrotask(() => {
    isAnnounced = false
    for (const rehydrate of rehydrations) runAlone(rehydrate)
    for (const listener of slugListeners) runAlone(() => listener(current.slug))
  })
}

/** One store that fails must not leave the others with another workspace's values. */
function runAlone(work: () => unknown): void {
  try {
    work()
  } catch (error) {
    queueMicrotask(() => {
      throw error
    })
  }
}

/** The current workspace's id for a screen; empty without one, which switches its queries off. */
export function useWorkspaceId(): string {
  return useSyncExternalStore(subscribeToCurrentSlug, () => current.id ?? '')
}
