import type { JSONContent } from '@tiptap/core'
import { repairListItems } from './repair-list-items.ts'

/**
 * Adds a paragraph at the end of a document. Otherwise the text could end with an image or file, with no line for the
 * caret below it.
 */
export function readyForEditing(document: JSONContent): JSONContent {
  const content = repairListItems(document).node.content ?? []
  return { ...document, content: content.at(-1)?.type === 'paragraph' ? content : [...content, { type: 'paragraph' }] }
}
