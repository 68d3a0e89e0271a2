import { app } from 'electron'

/** The application's unread badge. It shows the sum of what all main windows report. */
export class UnreadBadge<Window extends object> {
  readonly #counts = new Map<Window, number>()
  readonly #show: (total: number) => void

  constructor(show: (total: number) => void = applyUnreadBadge) {
    this.#show = show
  }

  set(window: Window, reported: unknown): void {
    const isCount = typeof reported === 'number' && Number.isFinite(reported)
    this.#counts.set(window, isCount ? Math.max(0, Math.floor(reported)) : 0)
    this.#apply()
  }

  /** Removes the count of a closed window. */
  forget(window: Window): void {
    if (this.#counts.delete(window)) this.#apply()
  }

  #apply() {
    this.#show([...this.#counts.values()].reduce((total, count) => total + count, 0))
  }
}

function applyUnreadBadge(total: number): void {
  if (app.dock) app.dock.setBadge(badgeText(total))
  else app.setBadgeCount(total)
}

export const badgeText = (total: number): string => (total > 99 ? '99+' : total > 0 ? String(total) : '')
