import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app } from './app.ts'
import { settings } from './settings.ts'

const CIPHER = 'aes-256-gcm'
const NONCE_BYTES = 12
const TAG_BYTES = 16

/** Replaces the system's keyring with a random key per profile, in a file that only its owner can read. */
function profileKey(): Buffer {
  if (!safeStorage.isEncryptionAvailable()) throw new Error('Encryption is not available')
  const folder = app.getPath('userData')
  const file = join(folder, 'safe-storage.key')
  if (!existsSync(file)) {
    mkdirSync(folder, { recursive: true })
    writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' })
  }
  return readFileSync(file)
}

export const safeStorage = {
  isEncryptionAvailable: (): boolean => settings.keyring && app.isReady(),
  getSelectedStorageBackend: () => (settings.keyring ? 'gnome_libsecret' : 'basic_text'),

  encryptString(plainText: string): Buffer {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, profileKey(), nonce)
    const text = Buffer.concat([cipher.update(plainText, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), text])
  },
  decryptString(encrypted: Buffer): string {
    const textAt = NONCE_BYTES + TAG_BYTES
    const decipher = createDecipheriv(CIPHER, profileKey(), encrypted.subarray(0, NONCE_BYTES), {
      authTagLength: TAG_BYTES,
    })
    decipher.setAuthTag(encrypted.subarray(NONCE_BYTES, textAt))
    return Buffer.concat([decipher.update(encrypted.subarray(textAt)), decipher.final()]).toString('utf8')
  },
} satisfies Partial<Electron.SafeStorage>
