/*
 * Strings together random fragments of Markdown and HTML, mixed with numbered words that a caller
 * can look for after processing the text. The same seed gives the same text and words.
 */
import { createRandom } from './random.ts'

/**
 * The groups only help reading: `flat` makes them one list, in which each entry has the same
 * chance.
 */
const pieces = [
  [
    'a',
    'b ',
    ' ',
    '  ',
    '    ',
    '\t',
    '\n',
    '\n\n',
    '\\\n',
    '  \n',
    '\u00A0',
    '重要',
    '。',
    '“',
    '”',
    '😀',
    ':',
    '"',
    "'",
  ],
  ['- ', '* ', '+ ', '1. ', '10. ', '2) ', '[ ] ', '[x]', '> ', '# ', '## ', '---', '***', '==='],
  ['**', '*', '_', '__', '~~', '~', '==', '`', '``', '```', '```\n', '~~~\n', '$', '$$', '$$\n', '\\'],
  ['[', ']', '(', ')', '](/u)', '!', '![', '![i](/i.png)', '[^1]', '[^1]: n', '[r]: /u "t"\n', '[r]', '[t][r]'],
  ['|', '| - |', '|a|b|\n|-|-|\n|c|d|\n', '&amp;', '&nbsp;', '&', '&#32;'],
  ['<', '>', '<b>', '</b>', '<mark>', '</mark>', '<div>', '</div>', '<div>\n', '<a href="/x">', '</a>', '<pre>'],
  ['<!--', '-->', '<br>', '<br />', '<details>', '</details>', '<summary>', '<script>'],
  ['<https://x.y>', 'https://x.y/a_b', 'www.x.com', 'a@x.com', '!file[f](/uploads/f)'],
  ['[@A](mention://member/u)', '[/r](slash://skill/s)', '[@ id="u" label="L"]'],
].flat()

/** Creates unusual Markdown from a seed, and returns the words that it contains. */
export function randomText(seed: number): { text: string; words: string[] } {
  const { below, chance, pick } = createRandom(seed)
  const words: string[] = []
  const word = () => {
    // The number makes each word unique, and the final "x" keeps `w1x` from being found inside
    // `w10x`.
    words.push(`w${words.length}x`)
    return words.at(-1)!
  }
  // A word follows about one piece in four, so `words` can be empty.
  const text = Array.from({ length: 1 + below(9) }, () => pick(pieces) + (chance(0.25) ? word() : '')).join('')
  return { text, words }
}
