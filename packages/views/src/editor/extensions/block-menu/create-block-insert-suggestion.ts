import type { SuggestionOptions } from '@tiptap/suggestion'
import type { LiveRef } from '../options.ts'
import type { UploadHandler } from '../upload/upload-result.ts'

// placeholder: the "/" menu that inserts blocks
export function createBlockInsertSuggestion(
  _uploadRef: LiveRef<UploadHandler | undefined>,
): Omit<SuggestionOptions, 'editor'> {
  return { char: '/', allow: () => false }
}
