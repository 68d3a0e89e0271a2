import type { Node } from '@tiptap/pm/model'

/** Scripts without spaces between words, and the marks that Japanese puts behind its letters. */
const unspaced =
  /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Tibetan}\u3099\u309A\u30FC\uFF70\uFF9E\uFF9F]$/u
const word = /^[\p{L}\p{N}\p{M}_]$/u

/** Whether an "@" after this text begins a mention, and doesn't go on with a word as in an e-mail address. */
export function isMentionBoundaryAfter(before: string): boolean {
  // The whole letter, which can take two units. Chromium finds only half of one behind other text.
  const last = (before.codePointAt(before.length - 2) ?? 0) > 0xff_ff ? before.slice(-2) : before.slice(-1)
  return unspaced.test(last) || !word.test(last)
}

export const isMentionBoundary = (doc: Node, position: number): boolean =>
  // Two units, so that a letter made of both arrives whole.
  position <= 0 || isMentionBoundaryAfter(doc.textBetween(Math.max(0, position - 2), position, '\n', '\n'))
