import { create, type StateCreator, type StoreApi, type UseBoundStore } from 'zustand'
import { persist, type PersistOptions } from 'zustand/middleware'
import { jsonStorage } from './json-storage.ts'
import { defaultStorage } from './storage.ts'

type DeviceStoreOptions<State, Kept> = Pick<
  PersistOptions<State, Kept>,
  'name' | 'version' | 'partialize' | 'migrate' | 'merge'
>

/**
 * A store whose values belong to this device, whatever the workspace. Each window writes all of them, so it follows what the others
 * write, or it would put its old values back.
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
