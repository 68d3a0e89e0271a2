import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { persist } from 'zustand/middleware'
import { jsonStorage } from './json-storage.ts'
import { createWorkspaceAwareStorage, defaultStorage } from './storage.ts'
import { registerForWorkspaceRehydration } from './workspace-identity.ts'

export interface WorkspaceStoreOptions<State, Kept> {
  /** The storage key, without the workspace part. */
  name: string
  /** Selects the persisted values. Functions are never persisted. */
  partialize: (state: State) => Kept
  /** Increase it with each change of the stored format, and convert older formats in `migrate`. */
  version?: number
  migrate?: (kept: unknown, version: number) => Kept
  /**
   * Merges stored values, which may be invalid or outdated, into the initial state. `held` is the store's state before
   * the switch to this workspace.
   */
  merge?: (kept: Partial<Kept>, initial: State, held: State) => State
}

/**
 * A store whose values are kept separately for each workspace. After a switch it starts again from its initial state
 * and adds the stored values of the new workspace, so that no value of the previous one stays.
 */
export function createWorkspaceStore<State extends object, Kept = Partial<State>>(
  creator: StateCreator<State>,
  { merge, ...options }: WorkspaceStoreOptions<State, Kept>,
): UseBoundStore<StoreApi<State>> {
  let initial: State | undefined
  const store = create<State>()(
    persist(
      (set, get, api) => {
        initial = creator(set, get, api)
        return initial
      },
      {
        ...options,
        storage: jsonStorage<Kept>(createWorkspaceAwareStorage(defaultStorage)),
        merge: (kept, held) => {
          const [values, base] = [(kept ?? {}) as Partial<Kept>, initial ?? held]
          return merge ? merge(values, base, held) : { ...base, ...values }
        },
      },
    ),
  )
  registerForWorkspaceRehydration(() => store.persist.rehydrate())
  return store
}
