import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { persist, type PersistStorage, type StorageValue } from 'zustand/middleware'
import { createLogger } from '../logger.ts'
import { createWorkspaceAwareStorage, defaultStorage } from './storage.ts'
import { registerForWorkspaceRehydration } from './workspace-identity.ts'

export interface WorkspaceStoreOptions<State, Kept> {
  /** The storage key, without the workspace. */
  name: string
  /** What is kept. Functions never are. */
  partialize: (state: State) => Kept
  /** Raise it with each change of the kept form, and bring older forms up in `migrate`. */
  version?: number
  migrate?: (kept: unknown, version: number) => Kept
  /** Lays kept values, which may be broken or from an older build, over the initial state. */
  merge?: (kept: Partial<Kept>, initial: State) => State
}

const logger = createLogger('storage')

/** JSON that a store can't be hurt by: an unreadable value counts as none, and a full storage costs the write, not the page. */
function jsonStorage<Kept>(): PersistStorage<Kept> {
  const storage = createWorkspaceAwareStorage(defaultStorage)
  return {
    getItem(name) {
      try {
        return JSON.parse(storage.getItem(name) ?? 'null') as StorageValue<Kept> | null
      } catch {
        return null
      }
    },
    setItem(name, value) {
      try {
        storage.setItem(name, JSON.stringify(value))
      } catch (error) {
        logger.warn(`${name} could not be stored`, error)
      }
    },
    removeItem: storage.removeItem,
  }
}

/**
 * A store, used as a hook or through `getState`, whose values are kept for each workspace. After a switch it starts from its initial state and lays over it what the
 * new workspace has, so that nothing of the previous one shows through.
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
        storage: jsonStorage<Kept>(),
        merge: (kept, held) => {
          const [values, base] = [(kept ?? {}) as Partial<Kept>, initial ?? held]
          return merge ? merge(values, base) : { ...base, ...values }
        },
      },
    ),
  )
  registerForWorkspaceRehydration(() => store.persist.rehydrate())
  return store
}
