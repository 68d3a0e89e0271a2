import type { Node } from '@tiptap/pm/model'

/** Scripts that are written without spaces between words, and Japanese modifier characters. */
const unspaced =
  /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Tibetan}\u3099\u309A\u30FC\uFF70\uFF9E\uFF9F]$/u
const word = /^[\p{L}\p{N}\p{M}_]$/u

/** Whether an "@" after this text starts a mention. Inside a word, as in an email address, it doesn't. */
export function isMentionBoundaryAfter(before: string): boolean {
  // Handles characters of two UTF-16 units explicitly, because Chromium's regular expressions can match only half of one after
  // other text.
  const last = (before.codePointAt(before.length - 2) ?? 0) > 0xff_ff ? before.slice(-2) : before.slice(-1)
  return unspaced.test(last) || !word.test(last)
}

export const isMentionBoundary = (doc: Node, position: number): boolean =>
  // Two units, so that a character made of a surrogate pair is complete.
  position <= 0 || isMentionBoundaryAfter(doc.textBetween(Math.max(0, position - 2), position, '\n', '\n'))
