import type { DraftUpload } from '@quorvel/core/drafts/draft-uploads.ts'
import { getCurrentWsId, getRequestWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
import { contentReferencesAttachment } from '../attachments/standalone-attachments.ts'
import type { ContentEditorHandle } from '../content-editor-handle.ts'

/** The text and the files of a composer, wherever they are stored. */
export interface ComposerDraft {
  getText: () => string
  setText: (markdown: string) => void
  getUploads: () => readonly DraftUpload[]
  removeUpload: (clientUploadId: string) => void
  /** Removes the text and all files. */
  clear: () => void
  /**
   * Remembers the stored draft. The returned function removes it from the given workspace, which the window no longer shows. What has
   * changed since stays.
   */
  rememberStored: () => (slug: string | null) => void
}

/**
 * Remembers a draft's text and files when they are sent. Call the returned function once the server has accepted them: it removes them from
 * the draft and from `editor` (null if the editor shows another draft). What was added during the request stays. Returns true if nothing was
 * added.
 */
export function rememberSentDraft(draft: ComposerDraft, keepLastWords: () => void) {
  const workspace = getRequestWorkspace()
  const sent = draft.getText()
  const removeStored = draft.rememberStored()
  const sentUploads = new Set(draft.getUploads().map(({ clientUploadId }) => clientUploadId))
  const isNew = ({ clientUploadId }: DraftUpload) => !sentUploads.has(clientUploadId)

  return (editor: ContentEditorHandle | null): boolean => {
    if (getCurrentWsId() !== workspace.id) {
      removeStored(workspace.slug)
      return true
    }
    const text = draft.getText()
    const isUntouched = (text === '' || text === sent) && !draft.getUploads().some(isNew)
    if (isUntouched) {
      editor?.clearContent()
      editor?.flushPendingUpdate()
      draft.clear()
      return true
    }
    if (editor) {
      editor.removeStart(sent)
      keepLastWords()
    } else if (text.startsWith(sent)) draft.setText(text.slice(sent.length).trimStart())
    const left = draft.getText()
    for (const upload of draft.getUploads()) {
      // A sent file stays in the draft if the text that is left still links to it.
      const isInUse = upload.status === 'uploaded' && contentReferencesAttachment(left, upload.attachment)
      if (!isNew(upload) && !isInUse) draft.removeUpload(upload.clientUploadId)
    }
    return false
  }
}
