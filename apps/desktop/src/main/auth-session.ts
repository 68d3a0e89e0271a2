import { session, type WebContents } from 'electron'
import { parseAuthSessionUserId } from './auth-session-coordinator.ts'
import { authSessionCoordinator, issueWindows, mainRendererMessages } from './open-windows.ts'
import { hear } from './page-door.ts'

let generation = 0

/** Increases with every change of account, so that callers can recognise what belongs to an earlier one. */
export const authSessionGeneration = (): number => generation

export function registerAuthSession(): void {
  hear('auth:session-state', (value, { window, page }) => {
    const userId = parseAuthSessionUserId(value)
    if (userId === undefined) return
    if (issueWindows.has(window)) authSessionCoordinator.reportIssue(window, userId)
    else if (authSessionCoordinator.reportMain(window, userId)) {
      generation += 1
      mainRendererMessages.clear('inbox:open') // these messages belong to the previous account
      if (userId === null) void clearStorage(page)
    }
  })
}

/**
 * Removes the search index, titles, drafts and cached pictures from the disk. The page has deleted its own data, but Chromium only
 * marks it as deleted. What remains in the page's local storage is kept, because it belongs to this device.
 */
async function clearStorage(page: WebContents): Promise<void> {
  const { defaultSession } = session
  try {
    await defaultSession.clearData({ dataTypes: ['indexedDB', 'cache'] })
    const kept: unknown = await page.executeJavaScript('JSON.stringify(localStorage)')
    await defaultSession.clearData({ dataTypes: ['localStorage'] })
    await page.executeJavaScript(`Object.assign(localStorage, { ...${String(kept)}, ...localStorage })`)
  } catch (error) {
    console.warn('[storage] could not be cleared:', error)
  }
}
