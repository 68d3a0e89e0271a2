import type { PersistStorage, StorageValue } from 'zustand/middleware'
import { createLogger } from '../logger.ts'
import type { StorageAdapter } from '../types/client.ts'

const logger = createLogger('storage')

interface JsonStorage<Kept> extends PersistStorage<Kept> {
  /** Returns false if the storage is full. */
  setItem: (name: string, value: StorageValue<Kept>) => boolean
}

/**
 * JSON storage that never throws: invalid values are treated as missing, and writes are dropped if the storage is full.
 */
export const jsonStorage = <Kept>(storage: Omit<StorageAdapter, 'keys'>): JsonStorage<Kept> => ({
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
      return true
    } catch (error) {
      logger.warn(`${name} could not be stored`, error)
      return false
    }
  },
  removeItem: (name) => storage.removeItem(name),
})
