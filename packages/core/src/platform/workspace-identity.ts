import { useSyncExternalStore } from 'react'

export interface WorkspaceIdentity {
  readonly slug: string | null
  readonly id: string | null
}

/** The workspace that this window shows. There is one for the page, which code outside of React can read too. */
let current: WorkspaceIdentity = { slug: null, id: null }
/** The workspace that `inWorkspace` is sending requests to. Undefined outside of such a call. */
let requested: WorkspaceIdentity | undefined

export const getCurrentSlug = (): string | null => current.slug
export const getCurrentWsId = (): string | null => current.id

/** The workspace that new requests are sent to. */
export const getRequestWorkspace = (): WorkspaceIdentity => requested ?? current

/**
 * Returns the workspace's present slug, which may have changed since `workspace` was read. Changes are only known for
 * the workspace that the window shows.
 */
export const latestSlugOf = (workspace: WorkspaceIdentity): string | null =>
  workspace.id === current.id ? current.slug : workspace.slug

/**
 * Calls `start` and sends the requests that it makes to the given workspace. Requests that `start` makes after an
 * `await` are not included.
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

/**
 * Binds a function to the current workspace. The requests that the function starts go to that workspace, even if the
 * window has switched to another one before the function is called. Only for functions that don't call the API client
 * themselves, such as the `mutateAsync` of a mutation. Otherwise use `api.here()`.
 */
export function inThisWorkspace<Input extends unknown[], Answer>(
  start: (...input: Input) => Answer,
): (...input: Input) => Answer {
  const workspace = getRequestWorkspace()
  return (...input) => inWorkspace(workspace, () => start(...input))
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
