const cjk = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\u3000-\u303F\uFF00-\uFFEF]/u
const opening = /[([{<«‹“‘¿¡"'/@#$£€-]/
const closing = /[)\]}>»›”’.,;:!?…%"'/-]/

/** What stands between two pieces of text, one of which was spoken: a space where the language puts one between words. */
export function dictationSeparator(before: string, after: string): '' | ' ' {
  const [last = '', first = ''] = [before.at(-1), after.at(0)]
  const touch = !last || !first || /\s/.test(last + first) || cjk.test(last + first)
  return touch || opening.test(last) || closing.test(first) ? '' : ' '
}
