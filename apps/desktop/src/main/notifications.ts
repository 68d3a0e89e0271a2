import { Notification } from 'electron'
import type { InboxOpenMessage, NativeNotificationPayload } from '@quorvel/core/desktop/bridge.ts'
import { type NotificationGate, parseNativeNotificationPayload } from './notification-gate.ts'
import { hear } from './page-door.ts'
import { UnreadBadge } from './unread-badge.ts'
import { anyWindowForeground } from './window-foreground.ts'

const unreadBadge = new UnreadBadge<Electron.BrowserWindow>()

/** Removes the count of a closed main window from the badge. */
export const forgetUnreadCount = (window: Electron.BrowserWindow): void => unreadBadge.forget(window)

export interface NotificationDependencies {
  isMainWindow(window: Electron.BrowserWindow): boolean
  notificationGate: NotificationGate
  /** Whether the window, main or issue, is signed in to the current account. */
  isOnCurrentAccount(window: Electron.BrowserWindow): boolean
  /** Increases with every change of account. */
  authSessionGeneration(): number
  /** The most recently focused main window that shows the workspace. */
  findByWorkspace(slug: string): Electron.BrowserWindow | undefined
  dispatchToMainRenderer(kind: 'inbox:open', item: InboxOpenMessage, target?: Electron.BrowserWindow): void
}

const clickMessage = ({ slug, itemId, chatSessionId, issueKey }: NativeNotificationPayload): InboxOpenMessage => ({
  slug,
  itemId,
  ...(chatSessionId === undefined ? { issueKey } : { chatSessionId }),
})

/** The number of notifications kept in memory. No system lists more for one application. */
const heldNotifications = 100

export function registerNotifications(dependencies: NotificationDependencies): void {
  // An object without references is garbage collected, and its click is lost. The "close" event doesn't mean that no
  // click can follow: Windows also sends it when a notification moves to the notification centre.
  const shown = new Set<Notification>()

  function show(payload: NativeNotificationPayload) {
    const generation = dependencies.authSessionGeneration()
    const notification = new Notification({ title: payload.title, body: payload.body })
    const forget = () => shown.delete(notification)
    shown.add(notification)
    const [oldest] = shown
    if (oldest && shown.size > heldNotifications) shown.delete(oldest)

    notification.on('click', () => {
      forget()
      // The user who received it has signed out since.
      if (dependencies.authSessionGeneration() !== generation) return
      dependencies.dispatchToMainRenderer(
        'inbox:open',
        clickMessage(payload),
        dependencies.findByWorkspace(payload.slug),
      )
    })
    notification.on('failed', (_event, error) => {
      forget()
      console.warn('Native notification delivery failed:', error)
    })
    notification.on('show', () => console.info('Native notification displayed'))
    notification.show()
  }

  hear('notification:show', (value, { window }) => {
    if (!dependencies.isOnCurrentAccount(window)) return
    const payload = parseNativeNotificationPayload(value)
    if (!payload || !Notification.isSupported()) return
    if (dependencies.notificationGate.shouldShow(payload.itemId, anyWindowForeground())) show(payload)
  })
  hear('notification:unread', (count, { window }) => {
    if (dependencies.isMainWindow(window)) unreadBadge.set(window, count)
  })
}
