import { safeStorage } from 'electron'
import { answerAtOnce } from './page-door.ts'

/**
 * Seals what a page has to keep but nobody may read off the disk, with the key that the system holds for this application.
 * Where the system has no such key (Linux without a keyring) nothing is sealed,
 * and the page keeps its text as it is.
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

/** Linux without a keyring "encrypts" with a password that everybody knows, which would only look safe. */
const hasSystemKey = () =>
  safeStorage.isEncryptionAvailable() &&
  (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text')
