import MarkdownIt from 'markdown-it'

/** A character or punctuation mark of Chinese, Japanese or Korean. */
export const cjk = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303F\uFF00-\uFFEF]/u
const punctuation = /[\p{P}\p{S}]/u

function lastCharacter(text: string): string {
  const pair = text.slice(-2)
  return /^[\uD800-\uDBFF][\uDC00-\uDFFF]$/.test(pair) ? pair : pair.slice(-1)
}

/**
 * Improves the detection of emphasis in Chinese, Japanese and Korean. CommonMark relies on spaces between words,
 * so `**重要。**下一步` would keep its asterisks. Here, characters and punctuation of these scripts count as neither
 * letters nor punctuation.
 */
export class CjkFriendlyState extends MarkdownIt.StateInline {
  override scanDelims(
    start: number,
    canSplitWord: boolean,
  ): ReturnType<InstanceType<typeof MarkdownIt.StateInline>['scanDelims']> {
    let end = start
    while (end < this.posMax && this.src[end] === this.src[start]) end++
    const before = lastCharacter(this.src.slice(Math.max(0, start - 2), start)) || ' '
    const after = end < this.posMax ? String.fromCodePoint(this.src.codePointAt(end)!) : ' '
    const isMark = (character: string) => punctuation.test(character) && !cjk.test(character)
    const isEdge = (character: string) => /\s/.test(character) || punctuation.test(character) || cjk.test(character)
    const opens = !/\s/.test(after) && (!isMark(after) || isEdge(before))
    const closes = !/\s/.test(before) && (!isMark(before) || isEdge(after))
    return {
      can_open: opens && (canSplitWord || !closes || punctuation.test(before)),
      can_close: closes && (canSplitWord || !opens || punctuation.test(after)),
      length: end - start,
    }
  }
}
