import { reportPendingText } from '../drafts/pending-text.ts'
import { DRAFT_NEW_SESSION, useChatDraftStore } from './chat-draft-store.ts'
import { useChatStore } from './chat-store.ts'

/**
 * Moves the unsent text and files of a deleted chat to the draft of a new chat, because the deleted chat can't be
 * opened any more. Closes the chat if it is open.
 */
export function leaveDeletedChat(sessionId: string): void {
  reportPendingText()
  const drafts = useChatDraftStore.getState()
  drafts.moveInputDraft(sessionId, DRAFT_NEW_SESSION)
  for (const { id, content, attachments } of drafts.pendingSendRestores[sessionId] ?? []) {
    drafts.appendToInputDraft(DRAFT_NEW_SESSION, content)
    for (const attachment of attachments) drafts.addInputDraftAttachment(DRAFT_NEW_SESSION, attachment)
    drafts.dequeuePendingSendRestore(sessionId, id)
  }
  const chat = useChatStore.getState()
  if (chat?.activeSessionId === sessionId) chat.setActiveSession(null)
}
