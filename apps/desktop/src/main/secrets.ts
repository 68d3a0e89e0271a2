import { safeStorage } from 'electron'
import { isTrustedRendererURL } from './navigation-guard.ts'
import { pageAddress } from './page-address.ts'
import { answerAtOnce, type Sender } from './page-door.ts'

/**
 * Seals what a page has to keep but nobody may read off the disk, with the key that the system holds for this application. It
 * goes back to the application's own pages only. Where the system has no such key (Linux without a keyring) nothing is sealed,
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
  answerAtOnce('secret:seal', (text, sender) =>
    typeof text === 'string' && isOwnPage(sender) && canSeal()
      ? safeStorage.encryptString(text).toString('base64')
      : null,
  )
  answerAtOnce('secret:open', (sealed, sender) =>
    typeof sealed === 'string' && isOwnPage(sender) ? safeStorage.decryptString(Buffer.from(sealed, 'base64')) : null,
  )
}

const isOwnPage = ({ page }: Sender) => isTrustedRendererURL(page.mainFrame.url, pageAddress())

/** Linux without a keyring "encrypts" with a password that everybody knows, which would only look safe. */
const hasSystemKey = () =>
  safeStorage.isEncryptionAvailable() &&
  (process.platform !== 'linux' || safeStorage.getSelectedStorageBackend() !== 'basic_text')
