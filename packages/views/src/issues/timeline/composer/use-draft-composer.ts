import { type CommentDraft, useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { useEffect, useRef, useState } from 'react'
import { contentReferencesAttachment } from '../../../editor/attachments/standalone-attachments.ts'
import type { ContentEditorHandle } from '../../../editor/content-editor-handle.ts'
import { useComposerSubmit } from '../../../editor/hooks/use-composer-submit.ts'
import { useFileDropZone } from '../../../editor/hooks/use-file-drop-zone.ts'
import { useLazyEditor } from '../../../editor/hooks/use-lazy-editor.ts'
import { useUploadGate } from '../../../editor/hooks/use-upload-gate.ts'
import { useCommentUploads } from './use-comment-uploads.ts'

export interface DraftComposerOptions {
  issueId: string
  draftKey: string
  /** Answers the id of the new comment, or false when the server did not take it, which it has told the person. */
  onSubmit: (content: string, attachmentIds: string[] | undefined) => Promise<string | false>
  onAccepted?: ((commentId: string) => void) | undefined
}

const drafts = () => useCommentDraftStore.getState()
const draftOf = (key: string): CommentDraft | undefined => drafts().drafts[key]

/**
 * A place to write that never loses a word. The draft is the truth: every composer of it shows it, in this window and in others, unless
 * somebody is typing there.
 */
export function useDraftComposer({ issueId, draftKey, onSubmit, onAccepted }: DraftComposerOptions) {
  const editorRef = useRef<ContentEditorHandle>(null)
  const content = useCommentDraftStore((state) => state.drafts[draftKey]?.content ?? '')
  const isEmpty = content.trim() === ''
  const [initialActive] = useState(() => !isEmpty || (draftOf(draftKey)?.attachments.length ?? 0) > 0)
  const lazy = useLazyEditor({ initialActive, editorRef })
  const { wake } = lazy
  useEffect(() => {
    if (!isEmpty) wake()
  }, [isEmpty, wake])

  const uploads = useCommentUploads(draftKey, issueId, useUploadGate(editorRef), editorRef, lazy.ready)
  const dropZone = useFileDropZone({ onDrop: lazy.uploadOrQueue })

  const [keepLastWords] = useState(() => () => {
    const text = editorRef.current?.flushPendingUpdate()
    if (typeof text === 'string') drafts().setDraft(draftKey, text)
  })
  useEffect(() => {
    // Before the drafts are written, which happens on the way out as well.
    const events = [window, document].map(
      (target) => [target, target === window ? 'pagehide' : 'visibilitychange'] as const,
    )
    for (const [target, type] of events) target.addEventListener(type, keepLastWords, true)
    return () => {
      for (const [target, type] of events) target.removeEventListener(type, keepLastWords, true)
    }
  }, [keepLastWords])

  const sent = useRef<{ draft: CommentDraft | undefined; commentId: string; isCleared: boolean }>(undefined)
  const { submitting, submit } = useComposerSubmit({
    editorRef,
    uploadGate: uploads.gate,
    async onSubmit(text) {
      keepLastWords()
      const draft = draftOf(draftKey)
      const ids = uploads.attachments.filter((file) => contentReferencesAttachment(text, file)).map(({ id }) => id)
      const commentId = await onSubmit(text, ids.length > 0 ? ids : undefined)
      if (commentId === false) return false
      sent.current = { draft, commentId, isCleared: false }
      return true
    },
    onAccepted() {
      keepLastWords()
      const { current } = sent
      const now = draftOf(draftKey)
      // Whoever has written on meanwhile keeps it all.
      if (!current || (now && now !== current.draft)) return
      drafts().clearDraft(draftKey)
      if (!editorRef.current) return
      editorRef.current.clearContent()
      current.isCleared = true
      onAccepted?.(current.commentId)
    },
    afterAccepted: () => (sent.current?.isCleared ? 'blur' : 'none'),
  })

  return {
    editorRef,
    content,
    isEmpty,
    lazy,
    uploads,
    dropZone,
    submitting,
    submit,
    onUpdate: (markdown: string) => drafts().setDraft(draftKey, markdown),
  }
}

export type DraftComposer = ReturnType<typeof useDraftComposer>
