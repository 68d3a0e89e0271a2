import type { QueryClient } from '@tanstack/react-query'
import { noteInboxAutoArchive, type InboxBatchArchived } from '../inbox/auto-archive-notes.ts'
import { onInboxInvalidate, onInboxNew, onInboxSummaryInvalidate } from '../inbox/cache/appliers.ts'
import { inboxKeys, notificationPreferenceKeys } from '../inbox/keys.ts'
import { isMuted } from '../inbox/preferences/preference-table.ts'
import {
  notificationPreferenceOptions,
  resolveInboxSourceSlug,
  showSystemNotification,
  systemNotificationSuppressedByFocus,
} from '../inbox/system-notifications.ts'
import type { InboxItem, NotificationPreferenceResponse } from '../types/inbox.ts'
import type { RealtimeFamily } from './family.ts'

/**
 * Whether any of the notification types in `kinds` is muted in a workspace. The preferences are refetched, because
 * another window may have changed them. If the request fails, the last known preferences apply.
 */
async function isAnyMuted(cache: QueryClient, ws: string, slug: string | undefined, kinds: string[]): Promise<boolean> {
  const held = cache.getQueryData<NotificationPreferenceResponse>(notificationPreferenceKeys.all(ws))
  const settings = slug ? await cache.fetchQuery(notificationPreferenceOptions(ws, slug)).catch(() => held) : held
  return settings !== undefined && kinds.some((kind) => isMuted(settings.preferences, kind))
}

/**
 * The notification may belong to another workspace than the current one, so the preferences and links of its own
 * workspace are used.
 */
export async function handleInboxNew(cache: QueryClient, item: InboxItem): Promise<void> {
  const { id, workspace_id: ws, type, details, issue_id, title = '', body } = item
  if (ws) onInboxNew(cache, ws, item)
  onInboxSummaryInvalidate(cache)
  // The start of work by an agent isn't worth a notification.
  if (type === 'status_changed' && details?.['to'] === 'in_progress') return
  if (systemNotificationSuppressedByFocus()) return
  const slug = await resolveInboxSourceSlug(cache, ws)
  if (ws && (await isAnyMuted(cache, ws, slug, ['system_notifications']))) return
  showSystemNotification({ slug: slug ?? '', itemId: id, issueKey: issue_id || id, title, body: body ?? '' })
}

export interface ChatReply {
  workspace_id?: string
  chat_session_id?: string
  message_id?: string
  title?: string
  body?: string
}

const REMEMBERED_REPLIES = 1000

/** A reply can be announced by two events, but must cause only one notification. */
export function createChatReplyNotifier(cache: QueryClient, getUserId: () => string | undefined) {
  const handled = new Set<string>()

  return async ({ workspace_id, chat_session_id, message_id, title = '', body = '' }: ChatReply): Promise<void> => {
    const userId = getUserId()
    if (!workspace_id || !message_id || !chat_session_id || !userId || handled.has(message_id)) return
    handled.add(message_id)
    const [oldest] = handled
    if (handled.size > REMEMBERED_REPLIES && oldest) handled.delete(oldest)
    if (systemNotificationSuppressedByFocus()) return
    const slug = await resolveInboxSourceSlug(cache, workspace_id)
    if (!slug || (await isAnyMuted(cache, workspace_id, slug, ['system_notifications', 'chat_replies']))) return
    // The user may have changed, or focused the window, in the meantime.
    if (getUserId() !== userId || systemNotificationSuppressedByFocus()) return
    showSystemNotification({ slug, itemId: `chat:${message_id}`, chatSessionId: chat_session_id, title, body })
  }
}

/** Notifications for the user from all their workspaces. */
export const inboxEvents: RealtimeFamily = {
  inWorkspace: (ws) => [inboxKeys.all(ws)],
  everywhere: [inboxKeys.summary()],

  attach({ cache, userId }) {
    const notifyChatReply = createChatReplyNotifier(cache, userId)
    return {
      inBurst: {
        // Sent after notifications were read, snoozed or restored in another window.
        'inbox:changed': (_event, { ws }) => {
          if (ws) onInboxInvalidate(cache, ws)
          onInboxSummaryInvalidate(cache)
        },
      },
      atOnce: {
        'inbox:new': async (item: InboxItem) => {
          if (item.id) await handleInboxNew(cache, item)
        },
        'inbox:batch-archived': (archived: InboxBatchArchived, { ws }) => {
          noteInboxAutoArchive(archived)
          if (ws) onInboxInvalidate(cache, ws)
          onInboxSummaryInvalidate(cache)
        },
        'chat:reply': notifyChatReply,
      },
    }
  },
}
