import { session } from 'electron'
import { parseAuthSessionUserId } from './auth-session-coordinator.ts'
import { authSessionCoordinator, issueWindows, mainRendererMessages } from './open-windows.ts'
import { hear } from './page-door.ts'

let generation = 0

/** Increases with every change of account, so that callers can recognise what belongs to an earlier one. */
export const authSessionGeneration = (): number => generation

export function registerAuthSession(): void {
  hear('auth:session-state', (value, { window }) => {
    const userId = parseAuthSessionUserId(value)
    if (userId === undefined) return
    if (issueWindows.has(window)) authSessionCoordinator.reportIssue(window, userId)
    else if (authSessionCoordinator.reportMain(window, userId)) {
      generation += 1
      mainRendererMessages.clear('inbox:open') // these messages belong to the previous account
      if (userId === null) clearDatabases()
    }
  })
}

/** Removes the search index from the disk. The page has deleted it, but Chromium only marks deleted databases. */
function clearDatabases(): void {
  session.defaultSession
    .clearStorageData({ storages: ['indexdb'] })
    .catch((error: unknown) => console.warn('[storage] could not be cleared:', error))
}
