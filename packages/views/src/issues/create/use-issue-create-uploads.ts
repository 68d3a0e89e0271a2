import { attachmentToDraftUpload, type DraftUpload } from '@quorvel/core/drafts/draft-uploads.ts'
import { type OpenIssueDraft, useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useMemo, type RefObject } from 'react'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import type { UploadGate } from '../../editor/composer/use-upload-gate.ts'
import { useCoordinatedUploads, type UploadBinding } from '../timeline/composer/use-coordinated-uploads.ts'
import { contentReferencesAttachment } from '../../editor/attachments/standalone-attachments.ts'
import type { CreateMode } from './create-mode-store.ts'

/** Connects uploads to the draft. Both modes of the dialog share their files, but each has its own text. */
function issueCreateUploads(mode: CreateMode, draft: OpenIssueDraft): UploadBinding {
  const uploadsNow = () => draft.get().shared.attachments
  const keep = (attachments: DraftUpload[]) => draft.setShared({ attachments })
  return {
    registryKey: `issue-create:${mode}`,
    getUploads: uploadsNow,
    addUpload(upload) {
      const held = uploadsNow()
      if (!held.some(({ clientUploadId }) => clientUploadId === upload.clientUploadId)) keep([...held, upload])
    },
    settleUpload(clientUploadId, attachment) {
      const held = uploadsNow()
      if (held.some((upload) => upload.clientUploadId === clientUploadId))
        keep(
          held.map((upload) =>
            upload.clientUploadId === clientUploadId
              ? { ...attachmentToDraftUpload(attachment), clientUploadId }
              : upload,
          ),
        )
    },
    removeUpload(clientUploadId) {
      const held = uploadsNow()
      const left = held.filter((upload) => upload.clientUploadId !== clientUploadId)
      if (left.length < held.length) keep(left)
    },
    appendToBody(markdown) {
      const { manual, agent } = draft.get()
      const withMore = (text: string) => [text.trimEnd(), markdown].filter(Boolean).join('\n\n')
      if (mode === 'manual') draft.setManual({ description: withMore(manual.description) })
      else draft.setAgent({ prompt: withMore(agent.prompt) })
    },
  }
}

/** Removes files from the draft that neither text mentions any more. Running uploads are kept. */
export function pruneIssueCreateUploads(draft: OpenIssueDraft): void {
  const { manual, agent, shared } = draft.get()
  const left = shared.attachments.filter(
    (upload) =>
      upload.status !== 'uploaded' ||
      [manual.description, agent.prompt].some((text) => contentReferencesAttachment(text, upload.attachment)),
  )
  if (left.length < shared.attachments.length) draft.setShared({ attachments: left })
}

const noTarget = {}

/** Manages the uploads of a new issue. They are saved in its draft, so they also complete after the dialog was closed. */
export function useIssueCreateUploads(
  mode: CreateMode,
  draft: OpenIssueDraft,
  editorGate: UploadGate,
  editorRef: RefObject<ContentEditorHandle | null>,
  isEditorReady: boolean,
) {
  const binding = useMemo(() => issueCreateUploads(mode, draft), [mode, draft])
  const uploads = useIssueDraftStore((state) => state.draft.shared.attachments)
  return useCoordinatedUploads(binding, uploads, noTarget, editorGate, editorRef, isEditorReady)
}
