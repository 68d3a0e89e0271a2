import { safeStorage } from 'electron'
import { answerAtOnce } from './page-door.ts'

/**
 * Encrypts and decrypts what pages store, such as the session token, with the system's key for this application. On a
 * system without such a key (Linux without a keyring) this returns null, and the page stores the value unencrypted.
 */
export function registerSecrets(): void {
  let isNoted = false
  const canSeal = () => {
    if (hasSystemKey()) return true
    if (!isNoted) console.warn('[secrets] this system offers no encryption: the session is stored unsealed')
    isNoted = true
    return false
  }
  answerAtOnce('secret:seal', (text) =>
    typeof text === 'string' && canSeal() ? safeStorage.encryptString(text).toString('base64') : null,
  )
  answerAtOnce('secret:open', (sealed) =>
    typeof sealed === 'string' ? safeStorage.decryptString(Buffer.from(sealed, 'base64')) : null,
  )
}

/** On Linux without a keyring, Electron encrypts with a hard-coded password, which protects nothing. */
const hasSystemKey = () =>
  safeStorage.isEncryptionAvailable() &&
  (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text')
