import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import type { Editor } from '@tiptap/core'
import { EditorState } from '@tiptap/pm/state'
import type { Doc } from 'yjs'
import { createDocumentCodec } from '../../schema/create-document-codec.ts'
import type { EditorCollaboration } from '../options.ts'
import { settleEndedUploads } from './ended-uploads.ts'

const sharedTexts = new WeakMap<Editor, EditorCollaboration>()

export const shareUploads = (editor: Editor, text: EditorCollaboration): void => void sharedTexts.set(editor, text)

/**
 * Keeps the connection to a shared text open until an upload has ended, even if its editor is closed. Otherwise the text
 * would show the file as uploading forever, to everybody.
 */
export function holdSharedText(editor: Editor, uploadId: string) {
  const text = sharedTexts.get(editor)
  if (!text) return undefined
  return {
    release: text.hold?.(),
    /** Updates or removes the file's node without an editor. */
    settle: (result: UploadResult | undefined) => settleIn(text.document, uploadId, result),
  }
}

function settleIn(document: Doc, uploadId: string, result: UploadResult | undefined): void {
  const { toNode, ydocToJSON, applyJSON } = createDocumentCodec()
  const { tr } = EditorState.create({ doc: toNode(ydocToJSON(document)) })
  if (settleEndedUploads(tr, new Map([[uploadId, result]]))) applyJSON(document, tr.doc.toJSON(), 'upload')
}
