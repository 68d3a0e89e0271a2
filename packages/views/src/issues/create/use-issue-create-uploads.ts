import { attachmentToDraftUpload, type DraftUpload } from '@quorvel/core/drafts/draft-uploads.ts'
import { useIssueDraftStore } from '@quorvel/core/drafts/issue-draft-store.ts'
import { useMemo, type RefObject } from 'react'
import type { ContentEditorHandle } from '../../editor/content-editor-handle.ts'
import type { UploadGate } from '../../editor/hooks/use-upload-gate.ts'
import { useCoordinatedUploads, type UploadBinding } from '../timeline/composer/use-coordinated-uploads.ts'
import { contentReferencesAttachment } from '../../editor/attachments/standalone-attachments.ts'
import type { CreateMode } from './create-mode-store.ts'

const store = () => useIssueDraftStore.getState()
const uploadsNow = () => store().draft.shared.attachments
const keep = (attachments: DraftUpload[]) => store().setShared({ attachments })

/** Both ways to create an issue share their files, but each has a text of its own. */
export const issueCreateUploads = (mode: CreateMode): UploadBinding => ({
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
    const { draft, setManual, setAgent } = store()
    const withMore = (text: string) => [text.trimEnd(), markdown].filter(Boolean).join('\n\n')
    if (mode === 'manual') setManual({ description: withMore(draft.manual.description) })
    else setAgent({ prompt: withMore(draft.agent.prompt) })
  },
})

/** Drops the files that were taken out of both texts. Those still on their way stay. */
export function pruneIssueCreateUploads(): void {
  const { manual, agent, shared } = store().draft
  const left = shared.attachments.filter(
    (upload) =>
      upload.status !== 'uploaded' ||
      [manual.description, agent.prompt].some((text) => contentReferencesAttachment(text, upload.attachment)),
  )
  if (left.length < shared.attachments.length) keep(left)
}

const noTarget = {}

/** The files of a new issue. They belong to its draft, so they arrive there even after the dialog is closed. */
export function useIssueCreateUploads(
  mode: CreateMode,
  editorGate: UploadGate,
  editorRef: RefObject<ContentEditorHandle | null>,
  isEditorReady: boolean,
) {
  const binding = useMemo(() => issueCreateUploads(mode), [mode])
  const uploads = useIssueDraftStore(({ draft }) => draft.shared.attachments)
  return useCoordinatedUploads(binding, uploads, noTarget, editorGate, editorRef, isEditorReady)
}
