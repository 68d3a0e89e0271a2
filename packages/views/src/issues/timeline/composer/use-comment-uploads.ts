import { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import type { DraftUpload } from '@quorvel/core/drafts/draft-uploads.ts'
import { useMemo, type RefObject } from 'react'
import type { ContentEditorHandle } from '../../../editor/content-editor-handle.ts'
import type { UploadGate } from '../../../editor/composer/use-upload-gate.ts'
import { useCoordinatedUploads, type UploadBinding } from './use-coordinated-uploads.ts'

const noUploads: readonly DraftUpload[] = []

const draftsHere = useCommentDraftStore.here
const bindingOf = (draftKey: string, drafts = draftsHere()): UploadBinding => ({
  registryKey: `comment:${draftKey}`,
  getUploads: () => drafts().getUploads(draftKey),
  addUpload: (upload) => drafts().addUpload(draftKey, upload),
  settleUpload: (id, attachment) => drafts().settleUpload(draftKey, id, attachment),
  removeUpload: (id) => drafts().removeUpload(draftKey, id),
  appendToBody: (markdown) => drafts().appendToDraftContent(draftKey, markdown),
})

/** The uploads of a comment draft. */
export function useCommentUploads(
  draftKey: string,
  issueId: string,
  editorGate: UploadGate,
  editorRef: RefObject<ContentEditorHandle | null>,
  isEditorReady: boolean,
) {
  const binding = useMemo(() => bindingOf(draftKey), [draftKey])
  const uploads = useCommentDraftStore((state) => state.drafts[draftKey]?.attachments ?? noUploads)
  const target = useMemo(() => ({ issueId }), [issueId])
  return useCoordinatedUploads(binding, uploads, target, editorGate, editorRef, isEditorReady)
}
