import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { app } from './app.ts'
import { settings } from './settings.ts'

const CIPHER = 'aes-256-gcm'
const NONCE_BYTES = 12
const TAG_BYTES = 16

/** Replaces the system's keyring with a random key per profile, in a file that only its owner can read. */
async function profileKey(): Promise<Buffer> {
  if (!(await isAvailable())) throw new Error('Encryption is not available')
  const folder = app.getPath('userData')
  const file = join(folder, 'safe-storage.key')
  if (!existsSync(file)) {
    mkdirSync(folder, { recursive: true })
    writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' })
  }
  return readFileSync(file)
}

/** Resolves when the person has unlocked the keyring, or refused to. */
let unlocked: Promise<boolean> | undefined
function isAvailable(): Promise<boolean> {
  if (!app.isReady()) return Promise.resolve(false)
  const { kind, delay } = settings.keyring
  return (unlocked ??= wait(delay).then(() => kind === 'open'))
}

/** Electron's older functions, which block the whole application until the keyring is unlocked, don't exist here. */
export const safeStorage = {
  isAsyncEncryptionAvailable: isAvailable,
  getSelectedStorageBackend: () => (settings.keyring.kind === 'none' ? 'basic_text' : 'gnome_libsecret'),

  async encryptStringAsync(plainText: string): Promise<Buffer> {
    const nonce = randomBytes(NONCE_BYTES)
    const cipher = createCipheriv(CIPHER, await profileKey(), nonce)
    const text = Buffer.concat([cipher.update(plainText, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), text])
  },
  async decryptStringAsync(encrypted: Buffer) {
    const textAt = NONCE_BYTES + TAG_BYTES
    const decipher = createDecipheriv(CIPHER, await profileKey(), encrypted.subarray(0, NONCE_BYTES), {
      authTagLength: TAG_BYTES,
    })
    decipher.setAuthTag(encrypted.subarray(NONCE_BYTES, textAt))
    const text = Buffer.concat([decipher.update(encrypted.subarray(textAt)), decipher.final()])
    return { result: text.toString('utf8'), shouldReEncrypt: false }
  },
} satisfies Partial<Electron.SafeStorage>
