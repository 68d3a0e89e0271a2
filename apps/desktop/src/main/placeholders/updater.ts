/*
 * Keeps one setting in memory for as long as the process runs, and replies to the page's other
 * update requests as if no update could be found.
 */
import { answer } from '../page-door.ts'

// placeholder: automatic updates
export function setupAutoUpdater(): void {
  let automaticUpdates = true
  answer('updater:get-download-state', () => ({ status: 'idle' }))
  answer('updater:download', () => {})
  answer('updater:install', () => {})
  answer('updater:get-preferences', () => ({ automaticUpdates }))
  answer('updater:set-automatic-updates', (enabled) => {
    // Throwing before the assignment keeps the previous setting.
    if (typeof enabled !== 'boolean') throw new Error('automaticUpdates must be a boolean')
    automaticUpdates = enabled
    return { automaticUpdates }
  })
  answer('updater:check', () => ({
    ok: false,
    error: 'Unable to check for updates. Please try again later.',
    reason: 'unavailable',
  }))
}
