import { generateUUID } from '../lib/generate-uuid.ts'
import type { StorageAdapter } from '../types/client.ts'

export const INSTALL_ID_KEY = 'quorvel_install_id'

const isUUID = (value: string | null): value is string =>
  value !== null && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value)

/** A permanent id for this installation, shared by all windows. It is lost when the storage is cleared. */
export function getOrCreateInstallId(
  storage: Pick<StorageAdapter, 'getItem' | 'setItem'>,
  generate: () => string = generateUUID,
): string {
  const held = storage.getItem(INSTALL_ID_KEY)
  if (isUUID(held)) return held.toLowerCase()
  const id = generate().toLowerCase()
  if (!isUUID(id)) throw new Error('install id generator returned an invalid UUID')
  storage.setItem(INSTALL_ID_KEY, id)
  return id
}
