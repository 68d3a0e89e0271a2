import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { persist, type PersistOptions } from 'zustand/middleware'
import { jsonStorage } from './json-storage.ts'
import { defaultStorage } from './storage.ts'

type DeviceStoreOptions<State, Kept> = Pick<
  PersistOptions<State, Kept>,
  'name' | 'version' | 'partialize' | 'migrate' | 'merge'
>

/**
 * Creates a store for settings that apply to this device in every workspace. Each window saves all values at once, so
 * it must load the changes of other windows. Otherwise it would overwrite them with old values.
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
