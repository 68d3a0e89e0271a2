import type { findSuggestionMatch } from '@tiptap/suggestion'

/**
 * From the last "@" to the caret, spaces included. The framework would begin at an earlier one, such as that of an e-mail address,
 * unless a space stands right before the new one.
 */
export const findMentionMatch: typeof findSuggestionMatch = ({ $position: { nodeBefore, pos } }) => {
  const before = nodeBefore?.text ?? ''
  const start = before.lastIndexOf('@')
  if (start < 0) return null
  const text = before.slice(start)
  return { range: { from: pos - text.length, to: pos }, query: text.slice(1), text }
}
