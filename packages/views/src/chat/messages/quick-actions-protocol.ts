const FENCE = '```'
/** Matches the first line of the block with suggestions, and the line break before it. */
const opening = /(?:^|\r?\n)```quick-actions(?=\r?\n|$)/g
const closing = /\r?\n```/

/**
 * Removes the block of suggestions that agents put at the end of a reply. The server removes it from stored replies, so only text that still
 * streams contains it.
 */
export function stripChatQuickActionsProtocol(content: string): string {
  if (!content.includes(`${FENCE}quick-actions`)) return content
  const last = [...content.matchAll(opening)].at(-1)
  if (!last) return content
  const body = content.slice(last.index + last[0].length)
  const end = closing.exec(body)
  // If text follows the block, it is part of the reply and must not be removed.
  if (end && body.slice(end.index + end[0].length).trim() !== '') return content
  return content.slice(0, last.index).trimEnd()
}
