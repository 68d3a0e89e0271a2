import type { DesktopGlobals, NativeNotificationPayload } from '../desktop/bridge.ts'

type ClickHandler = (clicked: NativeNotificationPayload) => void
let openClicked: ClickHandler | undefined

/**
 * Sets the function that opens a clicked notification. The page has only one: a new handler replaces the previous one.
 */
export function setWebNotificationClickHandler(handler: ClickHandler | undefined): void {
  openClicked = handler
}

/**
 * Shows a browser notification, for pages outside of the desktop application. Does nothing without the person's
 * permission.
 */
export function showWebNotification(payload: NativeNotificationPayload): void {
  if (!('Notification' in globalThis) || Notification.permission !== 'granted') return
  const notification = create(payload)
  notification?.addEventListener('click', () => {
    window.focus()
    notification.close()
    openClicked?.(payload)
  })
}

function create({ title, body, itemId }: NativeNotificationPayload): Notification | undefined {
  try {
    // The tag makes a repeated notification replace the first one.
    return new Notification(title, { body, tag: itemId })
  } catch {
    return undefined // Some systems only allow notifications from service workers.
  }
}

/** Whether this page needs the browser's permission. The desktop application uses system notifications. */
export const browserNotificationSettingAvailable = (): boolean =>
  !(globalThis as DesktopGlobals).desktopAPI && 'Notification' in globalThis

export const getWebNotificationPermission = (): NotificationPermission => Notification.permission
export const requestWebNotificationPermission = (): Promise<NotificationPermission> => Notification.requestPermission()
