import { app } from 'electron'

/** One badge for all main windows: the sum of what their pages report. */
export class UnreadBadge<Window extends object> {
  private readonly counts = new Map<Window, number>()
  private readonly show: (total: number) => void

  constructor(show: (total: number) => void = applyUnreadBadge) {
    this.show = show
  }

  set(window: Window, reported: unknown): void {
    const isCount = typeof reported === 'number' && Number.isFinite(reported)
    this.counts.set(window, isCount ? Math.max(0, Math.floor(reported)) : 0)
    this.apply()
  }

  /** For a window that has closed. */
  forget(window: Window): void {
    if (this.counts.delete(window)) this.apply()
  }

  private apply() {
    this.show([...this.counts.values()].reduce((total, count) => total + count, 0))
  }
}

function applyUnreadBadge(total: number): void {
  if (app.dock) app.dock.setBadge(badgeText(total))
  else app.setBadgeCount(total)
}

export const badgeText = (total: number): string => (total > 99 ? '99+' : total > 0 ? String(total) : '')
