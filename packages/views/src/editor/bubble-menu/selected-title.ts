import type { EditorState } from '@tiptap/pm/state'
import { writeMarkdown } from '../schema/write.ts'

const LONGEST_TITLE = 200

/** Returns the selected text as the title of an issue. Text beyond the maximum length becomes the description. */
export function selectedTitle({ doc, selection: { from, to } }: EditorState): { title: string; description?: string } {
  const words = doc.textBetween(from, to, ' ', ' ').trim().replace(/\s+/g, ' ')
  if (words.length <= LONGEST_TITLE) return { title: words }
  // Don't cut an emoji in half.
  const title = words.slice(0, LONGEST_TITLE).replace(/[\uD800-\uDBFF]$/, '')
  return { title, description: writeMarkdown(doc.cut(from, to)) }
}
