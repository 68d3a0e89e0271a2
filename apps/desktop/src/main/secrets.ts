import { safeStorage } from 'electron'
import { answerAtOnce } from './page-door.ts'

/**
 * Whether the system has a key for this application. The first call can take as long as a person needs to unlock the
 * keychain, so it comes before the first window, which would seem to hang.
 */
export const findSystemKey = async (): Promise<boolean> =>
  (await safeStorage.isAsyncEncryptionAvailable()) &&
  // On Linux without a keyring, Electron encrypts with a hard-coded password, which protects nothing.
  (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text')

/**
 * Encrypts and decrypts what pages store, such as the session token, with the system's key for this application. On a
 * system without such a key (Linux without a keyring) this returns null, and the page stores the value unencrypted.
 */
export function registerSecrets(): void {
  let isNoted = false
  const canSeal = async () => {
    if (await findSystemKey()) return true
    if (!isNoted) console.warn('[secrets] this system offers no encryption: the session is stored unsealed')
    isNoted = true
    return false
  }
  answerAtOnce('secret:seal', async (text) =>
    typeof text === 'string' && (await canSeal())
      ? (await safeStorage.encryptStringAsync(text)).toString('base64')
      : null,
  )
  answerAtOnce('secret:open', async (sealed) =>
    typeof sealed === 'string' ? (await safeStorage.decryptStringAsync(Buffer.from(sealed, 'base64'))).result : null,
  )
}
