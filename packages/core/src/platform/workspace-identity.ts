import { useSyncExternalStore } from 'react'

export interface WorkspaceIdentity {
  readonly slug: string | null
  readonly id: string | null
}

/** The workspace that this window shows. There is one for the page, which code outside of React can read too. */
let current: WorkspaceIdentity = { slug: null, id: null }
/** The workspace of the requests that are being started, if they belong to another one. */
let requested: WorkspaceIdentity | undefined

export const getCurrentSlug = (): string | null => current.slug
export const getCurrentWsId = (): string | null => current.id

/** The workspace that new requests are sent to. */
export const getRequestWorkspace = (): WorkspaceIdentity => requested ?? current

/** A workspace's slug can change while it is open. */
export const latestSlugOf = (workspace: WorkspaceIdentity): string | null =>
  workspace.id === current.id ? current.slug : workspace.slug

/**
 * Sends the requests that `start` makes to the given workspace, for work that continues after the window has switched to another one. This
 * doesn't include requests that are made after an `await`.
 */
export function inWorkspace<Answer>(workspace: WorkspaceIdentity, start: () => Answer): Answer {
  const before = requested
  requested = workspace
  try {
    return start()
  } finally {
    requested = before
  }
}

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
