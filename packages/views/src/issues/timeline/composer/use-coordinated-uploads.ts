import { api } from '@quorvel/core/api/client.ts'
import type { UploadTarget } from '@quorvel/core/api/endpoints/attachments.ts'
import { type DraftUpload, hasUploadingDraft, uploadedAttachments } from '@quorvel/core/drafts/draft-uploads.ts'
import { abortUpload, startUpload } from '@quorvel/core/drafts/upload-coordinator.ts'
import { toUploadResult, type UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { randomUUID } from '@quorvel/core/lib/random-uuid.ts'
import { useT } from '@quorvel/core/lib/use-t.ts'
import type { FileAttachment } from '@quorvel/core/types/comment.ts'
import { IMAGE_EXTS } from '@quorvel/ui/markdown/file-cards.ts'
import { escapeMarkdownLabel } from '@quorvel/ui/markdown/escapes.ts'
import { useCallback, useEffect, useLayoutEffect, useRef, type RefObject } from 'react'
import { toast } from 'sonner'
import type { ContentEditorHandle } from '../../../editor/content-editor-handle.ts'
import { pastedTextSource, restorePastedText } from '../../../editor/extensions/upload/pasted-text.ts'
import type { UploadGate } from '../../../editor/hooks/use-upload-gate.ts'
import { useLatest } from '@quorvel/core/lib/use-latest.ts'

const MAX_BYTES = 100 * 1024 * 1024

/** Where the uploads of a draft are kept. */
export interface UploadBinding {
  /** Names the draft among all that are written. */
  registryKey: string
  getUploads: () => readonly DraftUpload[]
  addUpload: (upload: DraftUpload) => void
  settleUpload: (clientUploadId: string, attachment: FileAttachment) => void
  removeUpload: (clientUploadId: string) => void
  /** Adds Markdown below the stored text. */
  appendToBody: (markdown: string) => void
}

/** The editor that shows each draft at the moment. */
const liveEditors = new Map<string, RefObject<ContentEditorHandle | null>>()

function markdownOf({ filename, content_type, markdownLink }: UploadResult): string {
  const isImage = content_type?.startsWith('image/') ?? IMAGE_EXTS.test(filename)
  return `${isImage ? '!' : '!file'}[${escapeMarkdownLabel(filename)}](${markdownLink})`
}

interface CoordinatedUploads {
  attachments: FileAttachment[]
  handleUpload: (file: File, uploadId?: string) => Promise<UploadResult | null>
  removeUpload: (clientUploadId: string) => void
  gate: UploadGate
}

/**
 * Uploads belong to the draft and not to the composer on screen: closed and opened again, it finds those that still run, and what has
 * arrived meanwhile.
 */
export function useCoordinatedUploads(
  binding: UploadBinding,
  uploads: readonly DraftUpload[],
  target: UploadTarget,
  editorGate: UploadGate,
  editorRef: RefObject<ContentEditorHandle | null>,
  isEditorReady: boolean,
): CoordinatedUploads {
  const { t } = useT('editor')
  const latest = useLatest({ binding, target })
  const isMounted = useRef(false)
  const shown = useRef(new Set<string>())
  const { registryKey } = binding

  useLayoutEffect(() => {
    isMounted.current = true
    liveEditors.set(registryKey, editorRef)
    return () => {
      isMounted.current = false
      if (liveEditors.get(registryKey) === editorRef) liveEditors.delete(registryKey)
    }
  }, [registryKey, editorRef])

  // Those that an earlier composer of this draft has begun.
  useEffect(() => {
    if (!isEditorReady) return
    for (const { status, clientUploadId: uploadId, filename, size } of uploads)
      if (status === 'uploading' && !shown.current.has(uploadId)) {
        const isShown = editorRef.current?.insertUploadPlaceholder({ uploadId, filename, size })
        if (isShown) shown.current.add(uploadId)
      }
  }, [uploads, isEditorReady, editorRef])

  const handleUpload = useCallback(
    (file: File, uploadId?: string): Promise<UploadResult | null> => {
      const clientUploadId = uploadId ?? randomUUID()
      if (uploadId) shown.current.add(uploadId)
      const { binding: draft, target: ctx } = latest.current
      const fail = (reason: string) => {
        const text = pastedTextSource(file)
        if (text !== undefined && !restorePastedText(file)) draft.appendToBody(text)
        toast.error(t(($) => $.upload.failed, { filename: file.name, reason }))
        return null
      }
      if (file.size > MAX_BYTES) return Promise.resolve(fail('File exceeds 100 MB limit'))
      draft.addUpload({
        clientUploadId,
        status: 'uploading',
        filename: file.name,
        size: file.size,
        ...(file.type && { contentType: file.type }),
      })
      return new Promise((resolve) => {
        startUpload({
          clientUploadId,
          file,
          api,
          ctx,
          onSettled(outcome) {
            // It may have been sent or thrown away since.
            const isWaitedFor = draft.getUploads().some((upload) => upload.clientUploadId === clientUploadId)
            if (outcome.status === 'failed') {
              draft.removeUpload(clientUploadId)
              resolve(isWaitedFor ? fail(outcome.error.message) : null)
              return
            }
            const result = toUploadResult(outcome.attachment)
            if (isWaitedFor) {
              draft.settleUpload(clientUploadId, outcome.attachment)
              const editor = liveEditors.get(draft.registryKey)?.current
              if (!isMounted.current && !editor?.settleUploadPlaceholder(clientUploadId, result))
                draft.appendToBody(markdownOf(result))
            }
            resolve(result)
          },
        })
      })
    },
    [latest, t],
  )

  const removeUpload = useCallback(
    (clientUploadId: string) => {
      const { binding: draft } = latest.current
      const upload = draft.getUploads().find((held) => held.clientUploadId === clientUploadId)
      if (upload?.status === 'uploading') abortUpload(clientUploadId)
      draft.removeUpload(clientUploadId)
    },
    [latest],
  )

  const { uploading, onUploadingChange, isBlocked } = editorGate
  return {
    attachments: uploadedAttachments(uploads),
    handleUpload,
    removeUpload,
    gate: {
      uploading: uploading || hasUploadingDraft(uploads),
      onUploadingChange,
      isBlocked: () => isBlocked() || hasUploadingDraft(binding.getUploads()),
    },
  }
}
