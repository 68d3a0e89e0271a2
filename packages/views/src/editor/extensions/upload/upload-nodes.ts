import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import type { Editor } from '@tiptap/core'
import type { UploadPlaceholder } from '../../content-editor-handle.ts'
import { textSlice } from '../paste/text-slice.ts'
import { endedUploadsOf, findUploadNode, settleEndedUploads } from './ended-uploads.ts'
import { applyImageDimensions } from './image-dimensions.ts'
import { Insertion } from './insertion.ts'
import { setPutBack } from './pasted-text.ts'
import { holdSharedText } from './shared-uploads.ts'
import type { UploadHandler } from './upload-result.ts'

/** Inserts a file, uploads it, and then updates or removes its node. Without a position it is inserted at the caret. */
export const uploadAndInsertFile = (
  editor: Editor,
  file: File,
  handler: UploadHandler,
  position?: number,
): Promise<void> => insertFile(editor, file, handler, position)()

/** Inserts a file's node immediately. Returns a function that uploads the file. */
export function insertFile(editor: Editor, file: File, handler: UploadHandler, position?: number): () => Promise<void> {
  const uploadId = generateUUID()
  const sharedText = holdSharedText(editor)
  const { image, fileCard } = editor.schema.nodes
  const preview = file.type.startsWith('image/') ? URL.createObjectURL(file) : undefined
  const uploading = { uploading: true, uploadId }
  const block = preview
    ? image!.create({ src: preview, alt: file.name, ...uploading })
    : fileCard!.create({ filename: file.name, fileSize: file.size, ...uploading })
  const insertion = position === undefined ? Insertion.atCaret(editor, block) : Insertion.at(editor, position, block)
  editor.view.focus()
  if (preview) void applyImageDimensions(editor, file, uploadId)
  setPutBack(file, (text) => removeUploadNode(editor, uploadId, insertion, text))

  return async () => {
    const result = await handler(file, uploadId).catch(() => undefined)
    if (!editor.isDestroyed) {
      if (!hasAddress(result)) removeUploadNode(editor, uploadId, insertion)
      settleUploadNode(editor, uploadId, result)
    } else sharedText?.settle(uploadId, hasAddress(result) ? result : undefined)
    sharedText?.release()
    insertion.end()
    if (preview) URL.revokeObjectURL(preview)
  }
}

const hasAddress = (result: UploadResult | null | undefined): result is UploadResult =>
  Boolean(result?.markdownLink || result?.link)

/** Removes the node of a failed upload. If the file was created from a pasted text, that text is inserted instead. */
function removeUploadNode(editor: Editor, uploadId: string, insertion: Insertion, text = ''): boolean {
  const found = editor.isDestroyed ? undefined : findUploadNode(editor.state.doc, uploadId)
  if (!found) return false
  const { tr } = editor.state
  const place = insertion.takeBack(tr, found) ?? { from: found.pos, to: found.pos + found.node.nodeSize }
  if (text) tr.replaceRange(place.from, place.to, textSlice(editor.schema, text))
  editor.view.dispatch(tr.setMeta('addToHistory', Boolean(text)))
  return true
}

/**
 * Updates a file's node with its URL, or removes it if the upload has failed. Returns false if the text contains
 * no such node. If undo restores the node later, it is updated then.
 */
export function settleUploadNode(editor: Editor, uploadId: string, result: UploadResult | null | undefined): boolean {
  const ended = endedUploadsOf(editor).set(uploadId, hasAddress(result) ? result : undefined)
  const { tr } = editor.state
  const isFound = settleEndedUploads(tr, ended)
  if (isFound) editor.view.dispatch(tr)
  return isFound
}

/** Adds the card of a running upload at the end of the text, unless it is already there. */
export function insertUploadPlaceholder(editor: Editor, { uploadId, filename, size = 0 }: UploadPlaceholder): boolean {
  const { doc, schema } = editor.state
  if (findUploadNode(doc, uploadId)) return true
  const card = schema.nodes['fileCard']!.create({ filename, fileSize: size, uploading: true, uploadId })
  Insertion.at(editor, doc.content.size, card).end()
  return true
}
