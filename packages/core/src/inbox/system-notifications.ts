import { queryOptions, type QueryClient } from '@tanstack/react-query'
import { api } from '../api/client.ts'
import { withoutEvents } from '../cache/without-events.ts'
import type { DesktopGlobals, NativeNotificationPayload } from '../desktop/bridge.ts'
import { toPlainText } from '../lib/plain-text.ts'
import { workspaceListOptions } from '../workspace/workspace-list.ts'
import { notificationPreferenceKeys } from './keys.ts'
import { showWebNotification } from './web-notification.ts'

/** The request contains the slug, because the workspace may not be the current one. */
export const notificationPreferenceOptions = (ws: string, slug: string) =>
  queryOptions({
    queryKey: notificationPreferenceKeys.all(ws),
    queryFn: () => api.getNotificationPreferences(slug),
    ...withoutEvents,
  })

/**
 * Whether this window is focused, so that its news needs no notification. The desktop checks its other windows itself.
 */
export const systemNotificationSuppressedByFocus = (): boolean => document.hasFocus()

export async function resolveInboxSourceSlug(cache: QueryClient, ws: string | undefined): Promise<string | undefined> {
  if (!ws) return undefined
  const workspaces = await cache.ensureQueryData(workspaceListOptions()).catch(() => [])
  return workspaces.find(({ id }) => id === ws)?.slug
}

/** The desktop application ignores notifications with longer texts. */
const MAX_TITLE_LENGTH = 512
const MAX_BODY_LENGTH = 2000

/** Shows a notification of the operating system. `body` can be Markdown. */
export function showSystemNotification({ title, body, ...target }: NativeNotificationPayload): void {
  const notification = {
    ...target,
    title: title.slice(0, MAX_TITLE_LENGTH),
    body: toPlainText(body, MAX_BODY_LENGTH),
  }
  const { desktopAPI } = globalThis as DesktopGlobals
  if (desktopAPI) desktopAPI.showNotification(notification)
  else showWebNotification(notification)
}
