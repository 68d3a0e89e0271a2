/** The signed-in user as a window reports it: a user id, null if signed out, undefined if it has not reported yet. */
type Reported = string | null | undefined

const longestUserId = 256

/** Returns the reported user id, null for signed out, or undefined for an invalid value. */
export function parseAuthSessionUserId(value: unknown): Reported {
  if (value === null) return null
  const userId = typeof value === 'string' ? value.trim() : ''
  return userId && userId.length <= longestUserId ? userId : undefined
}

/**
 * Keeps all windows on one account. Main windows share the session token through their common storage, so the
 * latest report of a main window decides the account. Windows that report another account are closed.
 */
export class AuthSessionCoordinator<Window extends object> {
  #accountUserId: Reported
  readonly #mainUserIds = new Map<Window, Reported>()
  readonly #issueUserIds = new Map<Window, Reported>()
  readonly #closeWindow: (window: Window) => void

  constructor(closeWindow: (window: Window) => void) {
    this.#closeWindow = closeWindow
  }

  registerMainWindow(window: Window): void {
    this.#mainUserIds.set(window, undefined)
  }

  registerIssueWindow(window: Window): void {
    this.#issueUserIds.set(window, undefined)
  }

  unregisterMainWindow(window: Window): void {
    this.#mainUserIds.delete(window)
  }

  unregisterIssueWindow(window: Window): void {
    this.#issueUserIds.delete(window)
  }

  /** Returns whether this report signed the account out or changed it. */
  reportMain(window: Window, userId: string | null): boolean {
    if (!this.#mainUserIds.has(window)) return false
    const before = this.#accountUserId
    const isSignOut = userId === null && before !== null
    const isOtherAccount = before !== undefined && before !== userId
    this.#accountUserId = userId
    this.#mainUserIds.set(window, userId)
    if (userId === null || isOtherAccount) {
      this.closeAllExcept(window)
      return isSignOut || isOtherAccount
    }
    for (const [other, reported] of [...this.#mainUserIds, ...this.#issueUserIds])
      if (other !== window && reported !== undefined && reported !== userId) this.close(other)
    return false
  }

  reportIssue(window: Window, userId: string | null): void {
    if (!this.#issueUserIds.has(window)) return
    this.#issueUserIds.set(window, userId)
    const isOtherAccount = this.#accountUserId !== undefined && this.#accountUserId !== userId
    if (userId === null || isOtherAccount) this.close(window)
  }

  hasActiveMainSession(window: Window): boolean {
    return this.#isAccount(this.#mainUserIds.get(window))
  }

  isCurrentIssueSession(window: Window): boolean {
    return this.#isAccount(this.#issueUserIds.get(window))
  }

  closeAllExcept(window: Window): void {
    for (const other of [...this.#mainUserIds.keys(), ...this.#issueUserIds.keys()])
      if (other !== window) this.close(other)
  }

  close(window: Window): void {
    this.unregisterMainWindow(window)
    this.unregisterIssueWindow(window)
    this.#closeWindow(window)
  }

  #isAccount(reported: Reported): boolean {
    return typeof reported === 'string' && reported === this.#accountUserId
  }
}
