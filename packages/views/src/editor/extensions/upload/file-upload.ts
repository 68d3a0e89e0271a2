import { Extension, type AnyExtension } from '@tiptap/core'
import type { EditorExtensionOptions } from '../options.ts'

// placeholder: pasted and dropped files upload behind a placeholder
export function createFileUploadExtension(
  _options: Pick<EditorExtensionOptions, 'onUploadFileRef' | 'pasteAsFileThresholdRef'>,
): AnyExtension {
  return Extension.create({ name: 'fileUpload' })
}
