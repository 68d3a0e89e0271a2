/** Chinese, Japanese and Korean characters, with their punctuation. */
export const CJK = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303F\uFF00-\uFFEF]/u
const opening = /[([{<«‹“‘¿¡"'/@#$£€-]/
const closing = /[)\]}>»›”’.,;:!?…%"'/-]/

/**
 * The separator between dictated text and the text next to it: a space, unless the language has no spaces between
 * words.
 */
export function dictationSeparator(before: string, after: string): '' | ' ' {
  const [last = '', first = ''] = [before.at(-1), after.at(0)]
  const touch = !last || !first || /\s/.test(last + first) || CJK.test(last + first)
  return touch || opening.test(last) || closing.test(first) ? '' : ' '
}
