import { DRAFT_NEW_SESSION, useChatDraftStore } from '@quorvel/core/chat/chat-draft-store.ts'
import type { DraftUpload } from '@quorvel/core/drafts/draft-uploads.ts'
import { useWorkspaceId } from '@quorvel/core/platform/workspace-identity.ts'
import { useMemo, type RefObject } from 'react'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import type { UploadGate } from '../../editor/composer/use-upload-gate.ts'
import { useCoordinatedUploads, type UploadBinding } from '../../issues/timeline/composer/use-coordinated-uploads.ts'

const noUploads: readonly DraftUpload[] = []

const draftsHere = useChatDraftStore.here
const bindingOf = (draftKey: string, drafts = draftsHere()): UploadBinding => ({
  bindingNow(id) {
    const holdsUpload = ([, uploads]: [string, readonly DraftUpload[]]) =>
      uploads.some(({ clientUploadId }) => clientUploadId === id)
    const key = Object.entries(drafts().inputDraftAttachments).find(holdsUpload)?.[0]
    return bindingOf(key ?? draftKey, drafts)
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
  const ws = useWorkspaceId()
  const binding = useMemo(
    () => bindingOf(draftKey),
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- the new chat of each workspace has the same key
    [draftKey, ws],
  )
  const uploads = useChatDraftStore((state) => state.inputDraftAttachments[draftKey] ?? noUploads)
  const target = useMemo(
    () => (sessionId && draftKey !== DRAFT_NEW_SESSION ? { chatSessionId: sessionId } : {}),
    [sessionId, draftKey],
  )
  return useCoordinatedUploads(binding, uploads, target, editorGate, editorRef, isEditorReady)
}
