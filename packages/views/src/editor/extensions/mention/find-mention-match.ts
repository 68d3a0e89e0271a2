import type { findSuggestionMatch } from '@tiptap/suggestion'

/**
 * Matches from the last "@" to the caret, including spaces. Tiptap's own matcher could start at an earlier "@",
 * such as that of an email address, unless there is a space before the last one.
 */
export const findMentionMatch: typeof findSuggestionMatch = ({ $position: { nodeBefore, pos } }) => {
  const before = nodeBefore?.text ?? ''
  const start = Math.max(before.lastIndexOf('@'), before.lastIndexOf('＠'))
  if (start < 0) return null
  const text = before.slice(start)
  return { range: { from: pos - text.length, to: pos }, query: text.slice(1), text }
}
