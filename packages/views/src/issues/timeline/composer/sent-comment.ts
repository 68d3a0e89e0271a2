import { useCommentDraftStore } from '@quorvel/core/drafts/comment-draft-store.ts'
import { rememberSentDraft, type ComposerDraft } from '../../../editor/composer/sent-draft.ts'
import type { ContentEditorHandle } from '../../../editor/content-editor-handle.ts'

const drafts = () => useCommentDraftStore.getState()

const composerDraft = (key: string): ComposerDraft => ({
  getText: () => drafts().getDraft(key) ?? '',
  setText: (markdown) => drafts().setDraft(key, markdown),
  getUploads: () => drafts().getUploads(key),
  removeUpload: (id) => drafts().removeUpload(key, id),
  clear() {
    drafts().setDraft(key, '')
    drafts().setAttachments(key, [])
  },
})

/**
 * Remembers a draft as it is being sent. The returned function removes it from the draft and the editor, and keeps what was written during
 * the request. Returns whether nothing was.
 */
export function rememberSentComment(key: string, keepLastWords: () => void) {
  const removeText = rememberSentDraft(composerDraft(key), keepLastWords)
  const sentNotes = drafts().getAnnotations(key)
  return (editor: ContentEditorHandle | null): boolean => {
    removeText(editor)
    // A note that was edited meanwhile is another object.
    for (const note of drafts().getAnnotations(key))
      if (sentNotes.includes(note)) drafts().removeAnnotation(key, note.id)
    return drafts().drafts[key] === undefined
  }
}
