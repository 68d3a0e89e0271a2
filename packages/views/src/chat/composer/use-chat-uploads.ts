import { DRAFT_NEW_SESSION, useChatDraftStore } from '@quorvel/core/chat/chat-draft-store.ts'
import type { DraftUpload } from '@quorvel/core/drafts/draft-uploads.ts'
import { useMemo, type RefObject } from 'react'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import type { UploadGate } from '../../editor/composer/use-upload-gate.ts'
import { useCoordinatedUploads, type UploadBinding } from '../../issues/timeline/composer/use-coordinated-uploads.ts'

const noUploads: readonly DraftUpload[] = []
const drafts = useChatDraftStore.getRequestState

const bindingOf = (draftKey: string): UploadBinding => ({
  bindingNow(id) {
    const holdsUpload = ([, uploads]: [string, readonly DraftUpload[]]) =>
      uploads.some(({ clientUploadId }) => clientUploadId === id)
    const key = Object.entries(drafts().inputDraftAttachments).find(holdsUpload)?.[0]
    return bindingOf(key ?? draftKey)
  },
  registryKey: `chat:${draftKey}`,
  getUploads: () => drafts().inputDraftAttachments[draftKey] ?? noUploads,
  addUpload: (upload) => drafts().addInputDraftUpload(draftKey, upload),
  settleUpload: (id, attachment) => drafts().settleInputDraftUpload(draftKey, id, attachment),
  removeUpload: (id) => drafts().removeInputDraftUpload(draftKey, id),
  appendToBody: (markdown) => drafts().appendToInputDraft(draftKey, markdown),
})

/** Manages the files in a chat's draft. Uploads continue while another chat is open. */
export function useChatUploads(
  draftKey: string,
  sessionId: string | null,
  editorGate: UploadGate,
  editorRef: RefObject<ContentEditorHandle | null>,
  isEditorReady: boolean,
) {
  const binding = useMemo(() => bindingOf(draftKey), [draftKey])
  const uploads = useChatDraftStore((state) => state.inputDraftAttachments[draftKey] ?? noUploads)
  const target = useMemo(
    () => (sessionId && draftKey !== DRAFT_NEW_SESSION ? { chatSessionId: sessionId } : {}),
    [sessionId, draftKey],
  )
  return useCoordinatedUploads(binding, uploads, target, editorGate, editorRef, isEditorReady)
}
