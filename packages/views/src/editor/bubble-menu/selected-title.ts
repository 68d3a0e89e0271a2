import type { EditorState } from '@tiptap/pm/state'
import { writeMarkdown } from '../schema/write.ts'

const LONGEST_TITLE = 200

/** The selected words as an issue's title. Those that a title has no room for make its description. */
export function selectedTitle({ doc, selection: { from, to } }: EditorState): { title: string; description?: string } {
  const words = doc.textBetween(from, to, ' ', ' ').trim().replace(/\s+/g, ' ')
  if (words.length <= LONGEST_TITLE) return { title: words }
  // Half an emoji is none.
  const title = words.slice(0, LONGEST_TITLE).replace(/[\uD800-\uDBFF]$/, '')
  return { title, description: writeMarkdown(doc.cut(from, to)) }
}
