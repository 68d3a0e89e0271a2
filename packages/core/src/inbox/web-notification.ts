import type { DesktopGlobals, NativeNotificationPayload } from '../desktop/bridge.ts'

type ClickHandler = (clicked: NativeNotificationPayload) => void
let openClicked: ClickHandler | undefined

/** Opens what a notification tells of. One handler for the page: a later one takes the place of the one before. */
export function setWebNotificationClickHandler(handler: ClickHandler | undefined): void {
  openClicked = handler
}

/** For a page without the desktop around it. Shows nothing where the person has not allowed notifications. */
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
    // The tag has a repeated notification take the place of its first one.
    return new Notification(title, { body, tag: itemId })
  } catch {
    return undefined // Some systems only let workers show notifications.
  }
}

/** Whether this page needs the browser's permission. The desktop shows notifications through the system. */
export const browserNotificationSettingAvailable = (): boolean =>
  !(globalThis as DesktopGlobals).desktopAPI && 'Notification' in globalThis

export const getWebNotificationPermission = (): NotificationPermission => Notification.permission
export const requestWebNotificationPermission = (): Promise<NotificationPermission> => Notification.requestPermission()
