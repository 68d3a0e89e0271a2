import type { UploadResult } from '@quorvel/core/attachments/use-file-upload.ts'
import { generateUUID } from '@quorvel/core/lib/generate-uuid.ts'
import { inThisWorkspace } from '@quorvel/core/platform/workspace-identity.ts'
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

/** Inserts all nodes at once, so that they stay together even if the caret moves. Then uploads the files one by one. */
export async function uploadInOrder(editor: Editor, files: File[], handler: UploadHandler): Promise<void> {
  const uploads = files.map((file) => insertFile(editor, file, handler))
  for (const upload of uploads) await upload()
}

/** Uploads by id. The value is undefined if an earlier editor has started the upload. */
type ShownUploads = Map<string, Insertion | undefined>

const shownUploads = new WeakMap<Editor, ShownUploads>()

/** All uploads that were shown in an editor, including those whose nodes the user has deleted. */
function shownUploadsOf(editor: Editor): ShownUploads {
  let shown = shownUploads.get(editor)
  if (!shown) shownUploads.set(editor, (shown = new Map()))
  return shown
}

/** Inserts a file's node immediately. Returns a function that uploads the file. */
function insertFile(editor: Editor, file: File, handler: UploadHandler, position?: number): () => Promise<void> {
  const uploadId = generateUUID()
  const settle = settleLater(editor, uploadId)
  const { image, fileCard } = editor.schema.nodes
  const preview = file.type.startsWith('image/') ? URL.createObjectURL(file) : undefined
  const uploading = { uploading: true, uploadId }
  const block = preview
    ? image!.create({ src: preview, alt: file.name, ...uploading })
    : fileCard!.create({ filename: file.name, fileSize: file.size, ...uploading })
  const insertion = position === undefined ? Insertion.atCaret(editor, block) : Insertion.at(editor, position, block)
  shownUploadsOf(editor).set(uploadId, insertion)
  editor.view.focus()
  if (preview) void applyImageDimensions(editor, file, uploadId)
  setPutBack(file, (text) => removeUploadNode(editor, uploadId, text))

  return inThisWorkspace(async () => {
    settle(await handler(file, uploadId).catch(() => undefined))
    insertion.end()
    if (preview) URL.revokeObjectURL(preview)
  })
}

/** Returns a function that does the same as `settleUploadNode`, even if the editor of a shared text has been closed by then. */
export function settleLater(editor: Editor, uploadId: string): (result: UploadResult | null | undefined) => void {
  const sharedText = holdSharedText(editor, uploadId)
  shownUploadsOf(editor).set(uploadId, undefined)
  return (result) => {
    if (!editor.isDestroyed) settleUploadNode(editor, uploadId, result)
    else sharedText?.settle(hasAddress(result) ? result : undefined)
    sharedText?.release?.()
  }
}

const hasAddress = (result: UploadResult | null | undefined): result is UploadResult =>
  Boolean(result?.markdownLink || result?.link)

/** Removes the node of a failed upload. If the file was created from a pasted text, that text is inserted instead. */
function removeUploadNode(editor: Editor, uploadId: string, text = ''): boolean {
  const found = editor.isDestroyed ? undefined : findUploadNode(editor.state.doc, uploadId)
  if (!found) return false
  const { tr } = editor.state
  const place = shownUploadsOf(editor).get(uploadId)?.takeBack(tr, found) ?? {
    from: found.pos,
    to: found.pos + found.node.nodeSize,
  }
  if (text) tr.replaceRange(place.from, place.to, textSlice(editor.schema, text))
  editor.view.dispatch(tr.setMeta('addToHistory', Boolean(text)))
  return true
}

/**
 * Updates a file's node with its URL, or removes it if the upload has failed. If undo restores the node later, it is
 * updated then. Returns false if the editor has never shown the upload.
 */
export function settleUploadNode(editor: Editor, uploadId: string, result: UploadResult | null | undefined): boolean {
  if (!hasAddress(result)) removeUploadNode(editor, uploadId)
  const ended = endedUploadsOf(editor).set(uploadId, hasAddress(result) ? result : undefined)
  const { tr } = editor.state
  if (settleEndedUploads(tr, ended)) editor.view.dispatch(tr)
  return shownUploadsOf(editor).has(uploadId)
}

/** Adds the card of a running upload at the end of the text, unless the editor has shown the upload before. */
export function insertUploadPlaceholder(editor: Editor, { uploadId, filename, size = 0 }: UploadPlaceholder): void {
  const shown = shownUploadsOf(editor)
  if (shown.has(uploadId)) return
  shown.set(uploadId, undefined)
  const { doc, schema } = editor.state
  const card = schema.nodes['fileCard']!.create({ filename, fileSize: size, uploading: true, uploadId })
  Insertion.at(editor, doc.content.size, card).end()
}
