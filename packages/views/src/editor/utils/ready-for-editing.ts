import type { JSONContent } from '@tiptap/core'
import { repairListItems } from './repair-list-items.ts'

/**
 * A document as an editor can hold it, with a last paragraph for the caret. Without one, the end of a text can be a picture or a
 * file, which the first letter would replace.
 */
export function readyForEditing(document: JSONContent): JSONContent {
  const content = repairListItems(document).node.content ?? []
  return { ...document, content: content.at(-1)?.type === 'paragraph' ? content : [...content, { type: 'paragraph' }] }
}
