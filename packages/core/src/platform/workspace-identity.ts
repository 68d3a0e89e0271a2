import { useSyncExternalStore } from 'react'

/** The workspace that this window shows. One for the page; code outside screens reads it here too. */
let current: { slug: string | null; id: string | null } = { slug: null, id: null }

export const getCurrentSlug = (): string | null => current.slug
export const getCurrentWsId = (): string | null => current.id

const slugListeners = new Set<(slug: string | null) => void>()

export function subscribeToCurrentSlug(listener: (slug: string | null) => void): () => void {
  slugListeners.add(listener)
  return () => void slugListeners.delete(listener)
}

export function setCurrentWorkspace(slug: string | null, id: string | null): void {
  const isNew = slug !== current.slug
  current = { slug, id }
  // The caller may be rendering, when other stores must not change.
  if (isNew) queueMicrotask(() => slugListeners.forEach((listener) => listener(current.slug)))
}

/** The current workspace's id for a screen; empty without one, which switches its queries off. */
export function useWorkspaceId(): string {
  return useSyncExternalStore(subscribeToCurrentSlug, () => current.id ?? '')
}
