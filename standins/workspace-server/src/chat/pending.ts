/*
 * Builds the client's view of a chat's unfinished runs, and settles the chat when one of its runs
 * is cancelled. Both paths find the prompt of a run in the same way, among the chat's messages. A
 * cancelled run either leaves an empty assistant message that marks the stop, or loses its prompt,
 * whose text then goes back in the response. With the action 'edit' the text is also stored as a
 * draft restore, which showRestore turns into the client's form.
 */
import type { ChatDraftRestore, PendingChatTask } from '@quorvel/core/types/chat.ts'
import type { AgentTask } from '@quorvel/core/types/task.ts'
import type { Call } from '../engine/call.ts'
import { records, type Stored } from '../engine/records.ts'
import type { Store } from '../engine/store.ts'
import { insert, tell } from '../engine/write.ts'
import { findFile, showFile } from '../files/files.ts'
import { addMessage, chatMessages, chatNews, chats, listens, messagesOf, type StoredChatMessage } from './chats.ts'
import { openRunsOf } from './open-runs.ts'

/**
 * A user message of the kind 'wakeup' doesn't count as a prompt. A run that has only such a
 * message is treated as having none, so cancelling it doesn't remove that message.
 */
const promptOf = (messages: StoredChatMessage[], { id }: AgentTask) =>
  messages.find(({ role, task_id, message_kind }) => role === 'user' && task_id === id && message_kind !== 'wakeup')

export function pendingOf(store: Store, chatId: string): PendingChatTask {
  const [head, ...waiting] = openRunsOf(store, chatId)
  if (!head) return {}
  const messages = messagesOf(store, { id: chatId })
  const entry = (task: AgentTask) => {
    const prompt = promptOf(messages, task)
    return {
      task_id: task.id,
      status: task.status,
      created_at: task.created_at,
      ...(prompt && { message_id: prompt.id, content: prompt.content }),
      ...(task.wakeup_id && { wakeup_id: task.wakeup_id }),
    }
  }
  // The fields of the first run lie at the top level and the others in queued_tasks. Of three open
  // runs, the first gives task_id and status here, and the other two become entries in their
  // running order.
  return {
    ...entry(head),
    ...(head.wait_reason && { wait_reason: head.wait_reason }),
    supports_queue: true,
    can_supplement: listens(store, head),
    queued_tasks: waiting.map((task) => entry(task)),
  }
}

/** The prompt of a cancelled run, stored until the client has put it back into the message field. */
interface DraftRestore extends Stored {
  parent_id: string
  owner_id: string
  content: string
  attachment_ids?: string[]
}
export const draftRestores = records<DraftRestore>('chat_draft_restore', 'draft')

export const showRestore = (store: Store, restore: DraftRestore): ChatDraftRestore => ({
  id: restore.id,
  chat_session_id: restore.parent_id,
  content: restore.content,
  attachments: (restore.attachment_ids ?? []).flatMap((id) => {
    // An attachment whose file isn't found is dropped, so the result can be shorter than
    // attachment_ids.
    const file = findFile(store, id)
    return file ? [showFile(store, file)] : []
  }),
})

/**
 * Handles the prompt of a cancelled run. If the agent hasn't said anything yet, the user gets the prompt back for
 * editing. Otherwise it stays, and the chat shows that the reply was stopped.
 */
export function settleCancelled(call: Call, task: AgentTask, action: string | null): object {
  const { store } = call
  const chat = chats.find(store, task.chat_session_id ?? '')
  if (!chat) return {}
  const prompt = promptOf(messagesOf(store, chat), task)
  // One row in task_messages is enough, whatever it contains. From then on the prompt stays in the
  // chat.
  const hasSpoken = store.db.get('SELECT 1 FROM task_messages WHERE task_id = ?', [task.id]) !== undefined
  const about = { task_id: task.id, initiator_user_id: chat.owner_id }
  if (!prompt || hasSpoken) {
    const { id, created_at } = addMessage(call, chat, {
      role: 'assistant',
      content: '',
      message_kind: 'no_response',
      task_id: task.id,
    })
    const stopped = { outcome: 'stopped', message_id: id, content: '', message_kind: 'no_response', created_at }
    tell(call, [chatNews(chat, 'cancel_finalized', { ...about, ...stopped })])
    return {}
  }
  chatMessages.remove(store, prompt)
  const { id, content, attachment_ids } = prompt
  const place = { workspace_id: chat.workspace_id, parent_id: chat.id, owner_id: chat.owner_id }
  const kept = { id, content, ...place, ...(attachment_ids && { attachment_ids }) }
  // The prompt has already left the chat here, so the draft has to carry all that is needed to
  // restore it: text, attachments, chat and owner.
  if (action === 'edit') insert<DraftRestore>(call, draftRestores, kept)
  tell(call, [chatNews(chat, 'cancel_finalized', { ...about, outcome: 'restored', message_id: id })])
  // Only the attachments are taken from the result. showRestore reads just fields that are set in
  // kept, so the cast also works when no draft was inserted.
  const { attachments } = showRestore(store, kept as unknown as DraftRestore)
  return {
    cancelled_chat_message: {
      chat_session_id: chat.id,
      message_id: id,
      content,
      attachments,
      restore_to_input: action === null,
    },
  }
}
