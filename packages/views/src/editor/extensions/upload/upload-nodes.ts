import type { Editor } from '@tiptap/core'
import type { UploadPlaceholder } from '../../content-editor-handle.ts'
import type { UploadHandler, UploadResult } from './upload-result.ts'

/** Shows a file where it was put, uploads it, and settles or removes what was shown. Without a place: at the caret. */
// placeholder: files are not taken yet
export async function uploadAndInsertFile(
  _editor: Editor,
  _file: File,
  _handler: UploadHandler,
  _position?: number,
): Promise<void> {}

/** Puts a card for a running upload at the end of the text, once for each upload. */
// placeholder: uploads of an earlier editor are not shown yet
export const insertUploadPlaceholder = (_editor: Editor, _upload: UploadPlaceholder): boolean => false

/** False when the text holds no node of that upload. */
// placeholder: there is none yet
export const settleUploadNode = (_editor: Editor, _uploadId: string, _result: UploadResult): boolean => false
