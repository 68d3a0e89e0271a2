import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { persist, type PersistOptions } from 'zustand/middleware'
import { jsonStorage } from './json-storage.ts'
import { defaultStorage } from './storage.ts'

type DeviceStoreOptions<State, Kept> = Pick<
  PersistOptions<State, Kept>,
  'name' | 'version' | 'partialize' | 'migrate' | 'merge'
>

/**
 * A store for settings of this device, independent of the workspace. Each window saves all values, so it must follow
 * the changes of other windows, or it would restore old values.
 */
export function createDeviceStore<State extends object, Kept = Partial<State>>(
  creator: StateCreator<State>,
  options: DeviceStoreOptions<State, Kept>,
): UseBoundStore<StoreApi<State>> {
  const store = create<State>()(persist(creator, { ...options, storage: jsonStorage<Kept>(defaultStorage) }))
  if (typeof window !== 'undefined')
    window.addEventListener('storage', ({ key }) => {
      if (key === options.name) void store.persist.rehydrate()
    })
  return store
}
