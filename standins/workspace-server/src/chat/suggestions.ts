/*
 * Holds back the quick actions for a reply and attaches them to it 1.5 seconds later at the
 * earliest. suggestSoon stores them with a due time, and deliverSuggestions, run as a background
 * job, writes them into the reply, tells the chat and deletes the stored record.
 */
import type { ChatQuickAction } from '@quorvel/core/types/chat.ts'
import { onBehalfOf } from '../engine/background.ts'
import type { Call } from '../engine/call.ts'
import { records } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { insert, tell } from '../engine/write.ts'
import { type Alarmed, ringDue } from '../schedules/alarms.ts'
import { chatMessages, chatNews, chats, type StoredChatMessage } from './chats.ts'

/** Suggestions for a reply. They are sent some time after it. */
interface ComingSuggestions extends Alarmed {
  workspace_id: string
  /** The id of the reply. */
  parent_id: string
  owner_id: string
  quick_actions: ChatQuickAction[]
}
const comingSuggestions = records<ComingSuggestions>('chat_suggestions', 'suggestions')

const TAKES_MS = 1500

export function suggestSoon(
  call: Call,
  { id, workspace_id }: StoredChatMessage,
  quick_actions: ChatQuickAction[],
): void {
  insert<ComingSuggestions>(call, comingSuggestions, {
    workspace_id,
    parent_id: id,
    owner_id: call.userId,
    quick_actions,
    due_at: new Date(Date.parse(call.store.now()) + TAKES_MS).toISOString(),
  })
}

export const deliverSuggestions = (store: Store): number | undefined =>
  ringDue(store, comingSuggestions, (coming) => {
    const { parent_id, quick_actions, workspace_id, owner_id } = coming
    const message = chatMessages.find(store, parent_id)
    // Two steps lead to the chat, because the parent of the suggestions is the reply and the
    // parent of the reply is the chat.
    const chat = message && chats.find(store, message.parent_id)
    const call = onBehalfOf(store, workspace_id, owner_id)
    if (message && chat && call) {
      chatMessages.update(store, { ...message, quick_actions }, message)
      tell(call, [chatNews(chat, 'quick_actions', { message_id: parent_id, quick_actions })])
    }
    // The record is removed even if the reply or the chat has gone in the meantime. Otherwise it
    // would stay stored with a due time in the past.
    comingSuggestions.remove(store, coming)
  })
